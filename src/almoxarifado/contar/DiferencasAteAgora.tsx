import { useMemo } from 'react'
import { hoje } from '@/data/calendario/fuso'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { motivoDoErro } from '@/sessao/erros/frases'
import { useMovimentosDoPeriodo } from '../dados/leiturasDoAlmox'
import type { CadastroDoAlmox } from '../dados/useCadastroDoAlmox'
import { comAsDiferencas } from '../saldos/contagem'
import type { ContagemDoAlmoxarifado } from '../tiposDoMaterial'
import { Diferencas } from './Diferencas'

interface Props {
  contagem: ContagemDoAlmoxarifado
  cadastro: CadastroDoAlmox
}

/** O que a conclusão ajustaria neste momento, para quem decide sem ter contado. */
export function DiferencasAteAgora({ contagem, cadastro }: Props) {
  const { data, loading, error } = useMovimentosDoPeriodo({ de: contagem.quando.slice(0, 10), ate: hoje() })
  const { saldos } = cadastro
  const linhas = useMemo(
    () =>
      comAsDiferencas(
        contagem,
        saldos,
        data.filter(({ localId }) => localId === contagem.localId),
      ),
    [contagem, saldos, data],
  )
  if (error) return <ErroComTentar mensagem={`Não consegui ler os movimentos: ${motivoDoErro(error)}.`} />
  return loading ? <Esqueleto linhas={6} altura="h-12" /> : <Diferencas linhas={linhas} cadastro={cadastro} />
}
