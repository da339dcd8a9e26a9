import { type Dia, ehDiaIso } from '@/data/calendario/dias'
import {
  type DiasDosCompromissos,
  type DiasDosTributos,
  PADRAO_DOS_COMPROMISSOS,
  PADRAO_DOS_TRIBUTOS,
} from '@/data/calendario/vencimentos'

export interface AlertaDeCaixa {
  ativo: boolean
  emails: string[]
  saldoMinimoCentavos: number
  carenciaDeDias: number
}

/** O documento `financeiro_config/caixa`. */
export interface AjustesDoCaixa {
  id: string
  alertaCaixa?: AlertaDeCaixa
  compromissos?: Partial<DiasDosCompromissos>
  tributos?: Partial<DiasDosTributos>
  /** O dia do último aviso que de fato saiu; só o servidor o grava. */
  ultimoAvisoEm?: Dia
}

export const emailsDoTexto = (texto: string): string[] =>
  texto
    .split(/[,;\r\n]/)
    .map(parte => parte.trim())
    .filter(parte => parte.includes('@'))

export function vencimentoServe(campo: string, valor: unknown): boolean {
  if (campo === 'salarioModo') return valor === 'quinto-dia-util' || valor === 'dia-fixo'
  if (campo.startsWith('decimo')) return ehDiaIso(`2001-${valor}`)
  return Number.isInteger(valor) && Number(valor) >= 1 && Number(valor) <= (campo === 'salarioDiaUtil' ? 20 : 31)
}

/** O que não se lê vale o padrão; os feriados são sempre os do DP. */
export function diasDeVencimento(ajustes: AjustesDoCaixa | null | undefined, feriadosExtras: readonly Dia[] = []) {
  const sobre = <T extends object>(padrao: T, gravados: Partial<T> | undefined): T => ({
    ...padrao,
    ...Object.fromEntries(Object.entries(gravados ?? {}).filter(([campo, valor]) => vencimentoServe(campo, valor))),
    feriadosExtras,
  })
  return {
    compromissos: sobre(PADRAO_DOS_COMPROMISSOS, ajustes?.compromissos),
    tributos: sobre(PADRAO_DOS_TRIBUTOS, ajustes?.tributos),
  }
}
