import type { Cliente, Empresa } from '@/cadastro/tipos'
import { normalizarTexto } from '@/data/texto/basico'
import type { Posto } from '@/escalas/tipos'
import type { Contrato } from '../tipos'
import { codigoIbge, municipioPorIbge, municipioPorNome } from './municipios'
import type { MunicipioFiscal, ServicoFiscal, ServicosFiscais } from './tipos'

export interface DadosDaPrestacao {
  servico: ServicoFiscal
  empresa?: Empresa | null
  posto?: Posto | null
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
  contrato,
  config,
}: Pick<DadosDaPrestacao, 'posto' | 'contrato' | 'config'>): MunicipioDaPrestacao {
  const em = (origem: 'posto' | 'contrato', cidade: string, uf?: string | null) => ({
    municipio: municipioPorNome(config, cidade, uf),
    lido: cidadeComUf(cidade, uf),
    origem,
    ambiguo: [],
  })
  if (posto?.municipio?.trim()) return em('posto', posto.municipio, posto.uf)
  const lugares = new Map<string, MunicipioDaPrestacao>()
  for (const { cidade, uf } of contrato?.enderecos ?? [])
    if (cidade?.trim()) lugares.set(normalizarTexto(cidadeComUf(cidade, uf)), em('contrato', cidade, uf))
  const distintos = [...lugares.values()]
  if (distintos.length === 1) return distintos[0]!
  return { municipio: null, lido: '', origem: 'nenhum', ambiguo: distintos.map(({ lido }) => lido) }
}

/** O município a que o ISS é devido, conforme a incidência do serviço. */
export function municipioDaPrestacao(dados: DadosDaPrestacao): MunicipioDaPrestacao {
  const { servico, empresa, cliente, config } = dados
  if (servico.incidencia === 'prestador') {
    const lido = String(empresa?.fiscal?.municipioIbge ?? '')
    const municipio = municipioPorIbge(config, lido)
    return { municipio, lido, origem: municipio ? 'empresa' : 'nenhum', ambiguo: [] }
  }
  if (servico.incidencia !== 'tomador') return ondeSeExecuta(dados)
  const { cidade, uf, municipioIbge } = cliente?.enderecoFiscal ?? {}
  if (!cidade?.trim() && !codigoIbge(municipioIbge)) return { ...ondeSeExecuta(dados), tomadorSemEndereco: true }
  const municipio = municipioPorIbge(config, municipioIbge) ?? municipioPorNome(config, cidade, uf)
  const lido = cidade?.trim() ? cidadeComUf(cidade, uf) : `IBGE ${municipioIbge}`
  return { municipio, lido, origem: municipio ? 'tomador' : 'nenhum', ambiguo: [] }
}
