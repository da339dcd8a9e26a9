/*
 * Group picker built on Selecao: it offers gruposDoPlano as options and narrows the chosen string
 * to GrupoDeCategoria by a cast, with no runtime check.
 */
import { comoCampo } from '@/data/ui/formulario/CampoForm'
import { type PropsDaSelecao, Selecao } from '@/data/ui/formulario/Selecao'
import { type GrupoDeCategoria, gruposDoPlano } from '../planoDeContas'

type Props = Omit<PropsDaSelecao, 'onChange' | 'children'> & { aoMudar: (grupo: GrupoDeCategoria) => void }

export const SeletorDeGrupo = comoCampo(({ aoMudar, ...resto }: Props) => (
  <Selecao {...resto} aoEscolher={valor => aoMudar(valor as GrupoDeCategoria)} opcoes={gruposDoPlano} />
))
