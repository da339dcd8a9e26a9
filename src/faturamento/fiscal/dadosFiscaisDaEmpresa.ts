import { ehMapa } from '@nuvem/comum/valores'
import type { Empresa } from '@/cadastro/tipos'
import type { Mes } from '@/data/calendario/dias'
import { valorDaLista } from '../fatura/fatos'
import { codigoIbge } from './municipios'

const PROVEDORES = ['nacional', 'focus', 'simulado'] as const

export type ProvedorDaNota = (typeof PROVEDORES)[number]
export type AmbienteDaNota = 'producao' | 'homologacao'

/** A carga tributária aproximada que a nota informa, em porcentagem. */
export type PercentuaisAproximados = Partial<
  Record<'pTotTribSN' | 'pTotTribFed' | 'pTotTribEst' | 'pTotTribMun', number>
>

/** O mapa `fiscal` da empresa. */
export interface DadosFiscaisDaEmpresa extends PercentuaisAproximados {
  provedor: ProvedorDaNota | null
  ambiente: AmbienteDaNota
  municipioIbge: string
  inscricaoMunicipal: string
  /** A alíquota efetiva do ISS de quem é do Simples. */
  issDoSimplesPorMes: Record<Mes, number | undefined>
}

const percentual = (valor: unknown) => (typeof valor === 'number' && valor >= 0 && valor <= 100 ? valor : undefined)

export function dadosFiscaisDaEmpresa(empresa: Pick<Empresa, 'fiscal'> | null | undefined): DadosFiscaisDaEmpresa {
  const fiscal = empresa?.fiscal ?? {}
  const provedor = valorDaLista(PROVEDORES, fiscal.provedor)
  const porMes = Object.entries(ehMapa(fiscal.issDoSimplesPorMes) ? fiscal.issDoSimplesPorMes : {})
  return {
    provedor,
    // Uma nota simulada nunca pode passar por verdadeira na Reinf nem no e-mail do cliente.
    ambiente: fiscal.ambiente === 'producao' && provedor !== 'simulado' ? 'producao' : 'homologacao',
    municipioIbge: codigoIbge(fiscal.municipioIbge) || '',
    inscricaoMunicipal: String(fiscal.inscricaoMunicipal ?? '').trim(),
    issDoSimplesPorMes: Object.fromEntries(porMes.map(([mes, pct]) => [mes, percentual(pct) || undefined])),
    pTotTribSN: percentual(fiscal.pTotTribSN),
    pTotTribFed: percentual(fiscal.pTotTribFed),
    pTotTribEst: percentual(fiscal.pTotTribEst),
    pTotTribMun: percentual(fiscal.pTotTribMun),
  }
}
