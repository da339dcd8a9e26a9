/*
 * Turns the emergency releases created within a period into rows ready to list, newest first. Each
 * row separates the requested rules that can be released from those that cannot, and takes its
 * state from the agoraISO it is given, so the result does not depend on the clock.
 */
import type { Periodo } from '@/data/calendario/dias'
import { dentroDoPeriodo, paraISO } from '@/data/calendario/fuso'
import { compararTexto } from '@/data/texto/basico'
import { periodoValido } from '@/data/ui/listas/periodo'
import { podeLiberar, regraDaTrava } from '../conferir/travas'
import type { LiberacaoDeEmergencia } from '../tipos'
import { emHoras } from './diasDaPessoa'

export interface LinhaDeLiberacao
  extends Pick<LiberacaoDeEmergencia, 'id' | 'criadaEm' | 'escopo' | 'alvoId' | 'motivo' | 'porNome' | 'valeAte'> {
  regras: string[]
  /** Pedidas, mas que não se liberam. */
  ignoradas: string[]
  onde: string
  situacao: 'valendo' | 'vencida' | 'desligada'
  desligadaEm: string | null
  horasDeValidade: number | null
}

/**
 * An escopo outside the three known ones falls to the last text.
 */
function ondeVale({ escopo, alvoNome }: LiberacaoDeEmergencia): string {
  const alvo = alvoNome || 'não informado'
  return { global: 'Empresa toda', posto: `Posto ${alvo}`, cliente: `Cliente ${alvo}` }[escopo] ?? 'Não informado'
}

const rotuloDaTrava = (id: string): string => regraDaTrava(id)?.rotulo ?? id

function linhaDeLiberacao(liberacao: LiberacaoDeEmergencia, agoraISO: string): LinhaDeLiberacao {
  const { id, criadaEm, escopo, alvoId, motivo, porNome, valeAte, cancelada, regras = [] } = liberacao
  // From 14:00 to 16:00 gives 120 minutes. An unreadable date gives NaN, which fails the test
  // below just as a negative span does, so horasDeValidade becomes null.
  const minutos = (Date.parse(valeAte) - Date.parse(criadaEm)) / 60_000
  return {
    id,
    criadaEm,
    escopo,
    alvoId,
    motivo,
    porNome,
    valeAte,
    regras: regras.filter(podeLiberar).map(rotuloDaTrava),
    ignoradas: regras.filter(regra => !podeLiberar(regra)).map(rotuloDaTrava),
    onde: ondeVale(liberacao),
    situacao: cancelada ? 'desligada' : Date.parse(valeAte) > Date.parse(agoraISO) ? 'valendo' : 'vencida',
    desligadaEm: (cancelada && paraISO(liberacao.atualizadoEm)) || null,
    horasDeValidade: minutos >= 0 ? emHoras(minutos) : null,
  }
}

interface Pedido {
  periodo: Periodo
  liberacoes: readonly LiberacaoDeEmergencia[]
  agoraISO: string
}

/**
 * An invalid period yields an empty list. The sort works on the new array, so the caller's list
 * keeps its order.
 */
export const liberacoesDoPeriodo = ({ periodo, liberacoes, agoraISO }: Pedido): LinhaDeLiberacao[] =>
  liberacoes
    .filter(({ criadaEm }) => periodoValido(periodo) && dentroDoPeriodo(criadaEm, periodo))
    .map(liberacao => linhaDeLiberacao(liberacao, agoraISO))
    .sort((a, b) => compararTexto(b.criadaEm, a.criadaEm))
