/*
 * Turns blocks of a legal verdict into warnings when an emergency release covers them. Releases
 * are narrowed by time and place, then their rules by podeLiberar, and aplicarLiberacoes uses the
 * result to split bloqueiosDetalhados in two. The released part becomes warnings and is kept in
 * liberados; the rest goes back through montarVeredicto as blocks. The clock is not read here: the
 * current instant arrives as agoraISO.
 */
import { diaNoFuso, horaDoInstante, paraMs } from '@/data/calendario/fuso'
import { diaEMes } from '@/data/calendario/textos'
import type { EscopoDaLiberacao, LiberacaoDeEmergencia } from '../tipos'
import { podeLiberar } from './travas'
import { type Bloqueio, type BloqueioLiberado, montarVeredicto, type VeredictoDaLei } from './veredicto'

export const ESCOPOS_DA_LIBERACAO: readonly { valor: EscopoDaLiberacao; rotulo: string }[] = [
  { valor: 'posto', rotulo: 'Só neste posto' },
  { valor: 'cliente', rotulo: 'Neste cliente inteiro' },
  { valor: 'global', rotulo: 'Na empresa toda' },
]

/** Onde é a mudança de que o veredicto fala. */
export interface ContextoDaMudanca {
  postoId?: string | null
  postoNome?: string | null
  clienteId?: string | null
  clienteNome?: string | null
}

type Liberacao = Pick<LiberacaoDeEmergencia, 'escopo' | 'alvoId' | 'regras' | 'valeAte'> &
  Partial<LiberacaoDeEmergencia>

export function liberacaoValendo(liberacao: Liberacao, agoraISO: string, contexto: ContextoDaMudanca): boolean {
  const { cancelada, valeAte, escopo, alvoId } = liberacao
  // The negated comparison also rejects a valeAte that does not parse, since NaN is greater than
  // nothing. With valeAte equal to agoraISO the release has already ended.
  if (cancelada || !(Date.parse(valeAte) > Date.parse(agoraISO))) return false
  if (escopo === 'global') return true
  const alvo = escopo === 'posto' ? contexto.postoId : escopo === 'cliente' ? contexto.clienteId : null
  // Without the test on alvo, a change that has a null id would match a release whose alvoId is
  // null.
  return !!alvo && alvo === alvoId
}

export const liberacoesDoContexto = <L extends Liberacao>(
  liberacoes: readonly L[],
  agoraISO: string,
  contexto: ContextoDaMudanca,
): L[] => liberacoes.filter(liberacao => liberacaoValendo(liberacao, agoraISO, contexto))

const regrasLiberadas = (
  liberacoes: readonly Liberacao[],
  agoraISO: string,
  contexto: ContextoDaMudanca,
): Set<string> =>
  new Set(liberacoesDoContexto(liberacoes, agoraISO, contexto).flatMap(({ regras }) => regras.filter(podeLiberar)))

const avisoDoLiberado = ({ texto, porNome, motivo }: BloqueioLiberado): string =>
  `LIBERADO POR EMERGÊNCIA — ${texto} Autorizado por ${porNome}${motivo && `: "${motivo}"`}. A regra continua valendo; fica registrado.`

/** O bloqueio que uma liberação alcança vira um aviso com o nome de quem a ligou. */
export function aplicarLiberacoes(
  veredicto: VeredictoDaLei,
  liberacoes: readonly Liberacao[],
  agoraISO: string,
  contexto: ContextoDaMudanca,
): VeredictoDaLei {
  const soltas = regrasLiberadas(liberacoes, agoraISO, contexto)
  const valendo = liberacoesDoContexto(liberacoes, agoraISO, contexto)
  const liberado = (bloqueio: Bloqueio): BloqueioLiberado => {
    // The find must hit, because soltas was built from the regras of this same filtered list. When
    // two releases name the same rule, the first in the list signs it.
    const { porNome, motivo = '', valeAte } = valendo.find(({ regras }) => regras.includes(bloqueio.id))!
    return { ...bloqueio, porNome: porNome || '—', motivo, valeAte }
  }
  const liberados = veredicto.bloqueiosDetalhados.filter(({ id }) => soltas.has(id)).map(liberado)
  const bloqueios = veredicto.bloqueiosDetalhados.filter(({ id }) => !soltas.has(id))
  const avisos = [...veredicto.avisos, ...liberados.map(avisoDoLiberado)]
  return { ...montarVeredicto({ bloqueios, avisos, infos: veredicto.infos }), liberados }
}

export function textoDaValidade(valeAte: string | null | undefined, agoraISO: string): string {
  const fim = paraMs(valeAte)
  if (fim === null) return 'sem prazo'
  return `vale até ${diaNoFuso(fim) === diaNoFuso(agoraISO) ? 'hoje' : diaEMes(fim)} às ${horaDoInstante(fim)}`
}
