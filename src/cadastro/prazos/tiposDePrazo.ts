import type { Dia } from '@/data/calendario/dias'
import { compararTexto } from '@/data/texto/basico'
import type { ChaveDaAba } from '../ficha/tipos'

const FICHA = 'funcionarios'
const ESOCIAL = 'esocial'

const TIPOS = {
  'ferias-concessivo': { rotulo: 'Férias — prazo para conceder', tela: FICHA, aba: 'ferias' },
  'ferias-pagamento': { rotulo: 'Férias — prazo para pagar', tela: FICHA, aba: 'ferias' },
  'aviso-ferias': { rotulo: 'Férias — aviso de 30 dias', tela: FICHA, aba: 'ferias' },
  experiencia: { rotulo: 'Contrato de experiência', tela: FICHA },
  aso: { rotulo: 'Exame ocupacional (ASO)', tela: FICHA },
  'afastamento-15': { rotulo: 'Afastamento — os 15 dias da empresa', tela: FICHA, aba: 'ausencias' },
  cat: { rotulo: 'Acidente de trabalho — CAT', tela: FICHA, aba: 'ausencias' },
  laudo: { rotulo: 'Laudo de risco do posto', tela: 'postos' },
  'rescisao-477': { rotulo: 'Acerto de contas — 10 dias', tela: FICHA, aba: 'rescisao' },
  decimo: { rotulo: '13º salário', tela: 'decimo-terceiro' },
  esocial: { rotulo: 'Fechamento do eSocial', tela: 'fechamento-folha' },
  inss: { rotulo: 'INSS — acompanhamento do benefício', tela: 'atestados' },
  'esocial-afastamento': { rotulo: 'eSocial — afastamento (S-2230)', tela: ESOCIAL },
  'esocial-ferias': { rotulo: 'eSocial — férias (S-2230)', tela: ESOCIAL },
  'esocial-alteracao': { rotulo: 'eSocial — alteração do contrato (S-2206)', tela: ESOCIAL },
  'esocial-rascunho': { rotulo: 'eSocial — evento parado antes do envio', tela: ESOCIAL },
} as const satisfies Record<string, { rotulo: string; tela: string; aba?: ChaveDaAba }>

export type TipoDePrazo = keyof typeof TIPOS

/** Cada tipo com o nome que se lê. */
export const tiposDePrazoDoDp: readonly { tipo: TipoDePrazo; rotulo: string }[] = Object.entries(TIPOS).map(
  ([tipo, { rotulo }]) => ({ tipo: tipo as TipoDePrazo, rotulo }),
)

export interface PrazoDoDp {
  tipo: TipoDePrazo
  situacao: 'vencido' | 'vencendo'
  pessoaId?: string
  empresaId?: string | undefined
  /** A quem, ou a que, o prazo se refere. */
  sobre: string
  venceEm: Dia
  frase: string
}

/** Algo que impede um prazo de ser conferido. */
export interface LacunaDosPrazos {
  chave: string
  frase: string
  ondeResolver: string
  /** Esconde prazos que já podem ter passado: diz-se no alto da lista. */
  urgente?: true
}

export interface RespostaDosPrazos {
  prazos: PrazoDoDp[]
  resumo: { vencidos: number; vencendo: number }
  /** O dia a partir do qual o servidor contou. */
  hoje: Dia
  lacunas: LacunaDosPrazos[]
}

// O servidor pode ser mais novo que a página e mandar um tipo que ela não conhece.
const doTipo = (tipo: string): { rotulo: string; tela: string; aba?: ChaveDaAba } | undefined =>
  Object.hasOwn(TIPOS, tipo) ? TIPOS[tipo as TipoDePrazo] : undefined

export const telaDoPrazo = (tipo: string): string => doTipo(tipo)?.tela ?? FICHA
const abaDoPrazo = (tipo: string): ChaveDaAba | undefined => doTipo(tipo)?.aba
export const rotuloDoPrazo = (tipo: string): string => doTipo(tipo)?.rotulo ?? tipo

export interface ContagemDoTipo {
  tipo: string
  rotulo: string
  n: number
}

export function contarPrazosPorTipo(prazos: readonly { tipo: string }[]): ContagemDoTipo[] {
  const porTipo = new Map<string, number>()
  for (const { tipo } of prazos) porTipo.set(tipo, (porTipo.get(tipo) ?? 0) + 1)
  return Array.from(porTipo, ([tipo, n]) => ({ tipo, rotulo: rotuloDoPrazo(tipo), n })).sort(
    (a, b) => b.n - a.n || compararTexto(a.rotulo, b.rotulo),
  )
}

/** Nulo para os prazos que não se resolvem no eSocial. */
function rotaDoEsocialDoPrazo(tipo: string, pessoaId?: string): string | null {
  if (telaDoPrazo(tipo) !== ESOCIAL) return null
  return pessoaId ? `/app/esocial?aba=pessoas&pessoa=${encodeURIComponent(pessoaId)}` : '/app/esocial?aba=acao'
}

/** Onde o prazo se resolve. */
export function rotaDoPrazo({ tipo, pessoaId }: { tipo: string; pessoaId?: string }): string {
  const noEsocial = rotaDoEsocialDoPrazo(tipo, pessoaId)
  if (noEsocial) return noEsocial
  const tela = telaDoPrazo(tipo)
  if (tela !== FICHA || !pessoaId) return `/app/${tela}`
  const aba = abaDoPrazo(tipo)
  return `/app/funcionarios?ficha=${encodeURIComponent(pessoaId)}${aba ? `&aba=${aba}` : ''}`
}
