import { type CabecalhoDaFolha, folhaFechadaVigente, pessoaReabertaNaFolha } from '../folhaFechada'
import type { MesFechado } from './tipos'

/** O mês fechado não recebe lançamento, a não ser de quem foi reaberto sozinho. */
export const travaDoMes =
  (fechadas: readonly CabecalhoDaFolha[]): MesFechado =>
  (competencia, empresaId, funcionarioId) => {
    const fechada = folhaFechadaVigente(fechadas, competencia, empresaId)
    return !!fechada && !pessoaReabertaNaFolha(fechada, funcionarioId)
  }
