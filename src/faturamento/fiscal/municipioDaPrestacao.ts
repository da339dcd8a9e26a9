import type { Cliente, Empresa } from '@/cadastro/tipos'
import { normalizarTexto } from '@/data/texto/basico'
import { temLogradouro } from '@/escalas/cerca/enderecoDoPosto'
import type { Posto } from '@/escalas/tipos'
import type { Contrato } from '../tipos'
import { codigoIbge, municipioPorIbge, municipioPorNome } from './municipios'
import type { MunicipioFiscal, ServicoFiscal, ServicosFiscais } from './tipos'

export interface DadosDaPrestacao {
  /** Sem ele, é o de quem trabalha no posto. */
  servico: Pick<ServicoFiscal, 'incidencia'> | null
  empresa?: Empresa | null
  posto?: Posto | null
  /** Os do contrato: dizem a cidade se o endereço dele não a diz. */
  postos?: readonly Posto[]
  contrato?: Contrato | null
  cliente?: Cliente | null
  config: ServicosFiscais
}

export interface MunicipioDaPrestacao {
  municipio: MunicipioFiscal | null
  lido: string
  origem: 'empresa' | 'tomador' | 'posto' | 'contrato' | 'nenhum'
  /** As cidades do contrato, quando há mais de uma e nada diz qual é a da nota. */
  ambiguo: string[]
  tomadorSemEndereco?: true
}

const cidadeComUf = (cidade: string, uf?: string | null) =>
  [cidade.trim(), uf?.trim().toUpperCase()].filter(Boolean).join('/')

function ondeSeExecuta({
  posto,
  postos = [],
  contrato,
  config,
}: Pick<DadosDaPrestacao, 'posto' | 'postos' | 'contrato' | 'config'>): MunicipioDaPrestacao {
  const em = (origem: 'posto' | 'contrato', cidade: string, uf?: string | null) => ({
    municipio: municipioPorNome(config, cidade, uf),
    lido: cidadeComUf(cidade, uf),
    origem,
    ambiguo: [],
  })
  if (posto?.municipio?.trim()) return em('posto', posto.municipio, posto.uf)
  const distintos = (lugares: readonly MunicipioDaPrestacao[]) => [
    ...new Map(lugares.map(lugar => [normalizarTexto(lugar.lido), lugar])).values(),
  ]
  const doContrato = distintos(
    (contrato?.enderecos ?? []).flatMap(({ cidade, uf, ...local }) => {
      // Sem a rua, a cidade é a que o posto tinha quando o contrato o citou: ele pode ter-se mudado.
      const citado = temLogradouro(local) ? undefined : postos.find(({ id }) => id === local.postoId)
      if (citado?.municipio?.trim()) return em('posto', citado.municipio, citado.uf)
      return cidade?.trim() ? em('contrato', cidade, uf) : []
    }),
  )
  const lugares = doContrato.length
    ? doContrato
    : distintos(postos.flatMap(({ municipio, uf }) => (municipio?.trim() ? em('posto', municipio, uf) : [])))
  if (lugares.length === 1) return lugares[0]!
  return { municipio: null, lido: '', origem: 'nenhum', ambiguo: lugares.map(({ lido }) => lido) }
}

/** O município a que o ISS é devido, conforme a incidência do serviço. */
export function municipioDaPrestacao(dados: DadosDaPrestacao): MunicipioDaPrestacao {
  const { servico, empresa, cliente, config } = dados
  if (servico?.incidencia === 'prestador') {
    const lido = String(empresa?.fiscal?.municipioIbge ?? '')
    const municipio = municipioPorIbge(config, lido)
    return { municipio, lido, origem: municipio ? 'empresa' : 'nenhum', ambiguo: [] }
  }
  if (servico?.incidencia !== 'tomador') return ondeSeExecuta(dados)
  const { cidade, uf, municipioIbge } = cliente?.enderecoFiscal ?? {}
  if (!cidade?.trim() && !codigoIbge(municipioIbge)) return { ...ondeSeExecuta(dados), tomadorSemEndereco: true }
  const municipio = municipioPorIbge(config, municipioIbge) ?? municipioPorNome(config, cidade, uf)
  const lido = cidade?.trim() ? cidadeComUf(cidade, uf) : `IBGE ${municipioIbge}`
  return { municipio, lido, origem: municipio ? 'tomador' : 'nenhum', ambiguo: [] }
}
