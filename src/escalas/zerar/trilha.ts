/*
 * Turns the recorded steps of a zeroed period into one line of text and builds the copy of the
 * period that is stored with the person and the steps. A period with no end gets 9999-12-31 in
 * fimBusca, so a search by date range has an upper bound to compare.
 */
import { diaBr } from '@/data/calendario/textos'
import type { EscalaZerada, PassoDaEscalaZerada, PeriodoZerado } from '../tipos'

export const ROTULOS_DA_TRILHA: Readonly<Record<PassoDaEscalaZerada['acao'], string>> = {
  zerar: 'lançado',
  encerrar: 'volta registrada',
  cancelar: 'cancelado',
  'cancelar-lote': 'cancelado com o lote',
  decidirSalario: 'salário decidido',
  // Sai também na trilha do sistema, que nunca diz o motivo.
  responderDoenca: 'resposta gravada',
  sincronizar: 'reaplicado nas lotações',
  inss: 'INSS atualizado',
}

/**
 * Absent parts come out falsy and are filtered before the join, so a step without a name leaves no
 * gap. An unknown action shows its raw key.
 */
const textoDoPasso = ({ acao, porNome, em, competenciasFechadas }: PassoDaEscalaZerada): string =>
  [
    ROTULOS_DA_TRILHA[acao] ?? acao,
    porNome && `por ${porNome}`,
    diaBr(em) && `em ${diaBr(em)}`,
    competenciasFechadas?.length && `(folha fechada: ${competenciasFechadas.join(', ')})`,
  ]
    .filter(Boolean)
    .join(' ')

export const textoDaTrilha = (trilha: readonly PassoDaEscalaZerada[]): string => trilha.map(textoDoPasso).join(' · ')

/** O período como fica em `escalas_zeradas`. */
export const copiaDoPeriodo = (
  periodo: PeriodoZerado,
  { funcionarioId, nome }: { funcionarioId: string; nome: string },
  trilha: PassoDaEscalaZerada[],
): EscalaZerada => ({ ...periodo, funcionarioId, funcionarioNome: nome, fimBusca: periodo.fim || '9999-12-31', trilha })
