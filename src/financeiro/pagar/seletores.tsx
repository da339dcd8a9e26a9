import { useCollection } from '@/data/leituras/ganchos'
import { comoCampo } from '@/data/ui/formulario/CampoForm'
import { opcoesDaLista } from '@/data/ui/formulario/opcoesDaLista'
import { type PropsDaSelecao, Selecao } from '@/data/ui/formulario/Selecao'
import { destinoDoValor, valorDoDestino } from './destinos'
import { useCadastrosDasDespesas } from './useCadastrosDasDespesas'

type Props = Omit<PropsDaSelecao, 'onChange' | 'children' | 'value'>

interface PropsDoDestino extends Props {
  destino: Parameters<typeof valorDoDestino>[0]
  aoMudar: (destino: ReturnType<typeof destinoDoValor>) => void
}

export const SeletorDeDestino = comoCampo(function SeletorDeDestino({ destino, aoMudar, ...resto }: PropsDoDestino) {
  const { opcoesDeDestino, nomeDoDestino } = useCadastrosDasDespesas()
  const { postos, setores } = opcoesDeDestino
  const valor = valorDoDestino(destino)
  const foraDaLista = valor && ![...postos, ...setores].some(({ id }) => id === valor)
  return (
    <Selecao {...resto} buscar value={valor} aoEscolher={valor => aoMudar(destinoDoValor(valor))}>
      <option value="">— estrutura geral —</option>
      {foraDaLista && <option value={valor}>{nomeDoDestino(valor) ?? 'Fora do cadastro'}</option>}
      <optgroup label="Postos">{opcoesDaLista(postos)}</optgroup>
      <optgroup label="Setores internos">{opcoesDaLista(setores)}</optgroup>
    </Selecao>
  )
})

export const SeletorDaEmpresa = comoCampo(function SeletorDaEmpresa({
  aoMudar,
  ...resto
}: Props & { value: string; aoMudar: (id: string) => void }) {
  const { data: empresas } = useCollection('empresas')
  return <Selecao {...resto} aoEscolher={aoMudar} vazio="Não informada" opcoes={empresas} />
})
