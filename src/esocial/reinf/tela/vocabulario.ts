/*
 * Turns Reinf situações into a label and a tone, and amounts kept in centavos into text for
 * display.
 */
import { formatarCentavos } from '@/data/texto/dinheiro'
import type { Tom } from '@/data/ui/avisos/Selo'
import type { SituacaoDaConferenciaReinf } from '../conferencia'
import type { SituacaoDoEventoReinf } from '../tipos'

interface Rotulo {
  rotulo: string
  tom: Tom
  apagado?: boolean
}

/**
 * The Record type makes a new SituacaoDoEventoReinf fail to compile until it gets a label here.
 */
export const SITUACOES_DO_EVENTO_REINF: Readonly<Record<SituacaoDoEventoReinf, Rotulo>> = {
  na_fila: { rotulo: 'Na fila', tom: 'neutro' },
  enviando: { rotulo: 'Enviando', tom: 'info' },
  enviado: { rotulo: 'Enviado — aguardando a Receita', tom: 'info' },
  aceito: { rotulo: 'Aceito', tom: 'ok' },
  recusado: { rotulo: 'Recusado', tom: 'grave' },
  atencao: { rotulo: 'Precisa de atenção', tom: 'atencao' },
  substituido: { rotulo: 'Substituído', tom: 'neutro', apagado: true },
}

export const SITUACOES_DA_CONFERENCIA_REINF: Readonly<Record<SituacaoDaConferenciaReinf, Rotulo>> = {
  confere: { rotulo: 'Confere', tom: 'ok' },
  diverge: { rotulo: 'Diferente', tom: 'grave' },
  aguardando: { rotulo: 'Aguardando a Receita', tom: 'info' },
  so_no_sistema: { rotulo: 'Não enviado', tom: 'atencao' },
  so_na_receita: { rotulo: 'Só na Receita', tom: 'grave' },
}

/**
 * Zero is a real amount and gets formatted; null and undefined give "—". The sign is written here
 * and formatarCentavos receives the absolute value: -1234 becomes "− " followed by the text of
 * 1234.
 */
export const emReais = (centavos: number | null | undefined): string =>
  typeof centavos === 'number' ? `${centavos < 0 ? '− ' : ''}${formatarCentavos(Math.abs(centavos))}` : '—'
