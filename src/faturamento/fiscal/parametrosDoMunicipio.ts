import type { Dia } from '@/data/calendario/dias'
import { mesBr } from '@/data/calendario/textos'
import { percentualEmTexto } from '@/data/texto/numeros'

export interface CodigoAceito {
  /** Nulo quando o município aceita o código nacional sem desdobro. */
  cTribMun?: string | null
  desde?: Dia | null
  ate?: Dia | null
  aliquota?: number | null
}

export interface RespostaDoServico {
  codigos: CodigoAceito[]
  /** Zero quando o servidor de parâmetros não respondeu. */
  http: number
  mensagem?: string | null
  /** Nove dígitos quando a pergunta levou o código municipal do catálogo. */
  consultadoComo?: string | null
}

/** O que o município diz de cada código nacional. */
export interface RespostaDosParametros {
  competencia: Dia
  municipioIbge: string
  porServico: Record<string, RespostaDoServico>
}

export const codigoValeEm = ({ desde, ate }: CodigoAceito, dia: Dia): boolean =>
  (!desde || desde <= dia) && (!ate || dia <= ate)

export const codigoAceitoEmTexto = ({ cTribMun, desde, aliquota }: CodigoAceito): string =>
  [
    cTribMun || 'sem código municipal',
    desde && `desde ${mesBr(desde.slice(0, 7))}`,
    typeof aliquota === 'number' && `(${percentualEmTexto(aliquota)})`,
  ]
    .filter(Boolean)
    .join(' ')

/** O que vem depois dos códigos, ou no lugar deles. */
export function conclusaoDaConsulta(resposta: RespostaDoServico, dia: Dia, doCatalogo: string | undefined): string {
  const { codigos, http, mensagem, consultadoComo } = resposta
  if (http === 0) return 'sem resposta do servidor de parâmetros — tente de novo.'
  if (!codigos.length)
    return `${http === 404 ? 'o município não tem este código cadastrado' : 'nenhum código na resposta'}${mensagem ? ` (${mensagem})` : ''}.`
  if (consultadoComo?.length === 9)
    return `Consulta feita com o código municipal do catálogo (${consultadoComo.slice(-3)}).`
  const municipais = codigos.flatMap(({ cTribMun }) => cTribMun || [])
  if (!municipais.length || codigos.some(codigo => !codigo.cTribMun && codigoValeEm(codigo, dia))) return ''
  if (!doCatalogo)
    return 'O município exige o código municipal para este serviço: preencha em "Código municipal" no Catálogo de serviços.'
  return municipais.includes(doCatalogo)
    ? `O catálogo já leva o código municipal ${doCatalogo} para este município.`
    : `O catálogo leva o código municipal ${doCatalogo}, que o município não informou — confira com o contador.`
}
