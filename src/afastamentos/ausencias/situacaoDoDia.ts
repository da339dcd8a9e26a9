/*
 * Decides which status a person's record should show on a given day and whether it must be
 * rewritten. situacaoPelosRegistros derives the status from the periods, and mudancaDaSituacao
 * compares it with the record. situacaoAutomatica remembers what was set automatically, which is
 * how a status chosen by hand is recognised.
 */
import { periodoDasFerias } from '@/cadastro/prazos/periodosDasFerias'
import {
  estaDesligada,
  normalizarSituacao,
  SITUACAO_AFASTADO,
  SITUACAO_ATIVO,
  SITUACAO_DESLIGADO,
  SITUACAO_FERIAS,
} from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import type { Dia } from '@/data/calendario/dias'
import { afastamentoPeloInss, periodoNaData } from '@/escalas/jornada/escalaZerada'
import { TIPOS_DE_LICENCA } from '@/escalas/jornada/motivosDeAusencia'
import type { PeriodoZerado } from '@/escalas/tipos'
import type { Ferias } from '../tipos'

type Automatica = NonNullable<Funcionario['situacaoAutomatica']>

/**
 * The check on motivo keeps a period without one from matching a licence type that has no
 * escalaZerada.
 */
const afasta = ({ motivo }: PeriodoZerado) =>
  afastamentoPeloInss(motivo) || TIPOS_DE_LICENCA.some(({ escalaZerada }) => motivo && escalaZerada === motivo)

/** Um atestado não afasta: nos dias dele a empresa segue pagando, também o adiantamento. */
export function situacaoPelosRegistros(
  ferias: readonly Ferias[],
  zerados: readonly PeriodoZerado[],
  dia: Dia,
): Automatica | null {
  // Leave is checked first, so it wins when it overlaps holidays.
  if (periodoNaData(zerados.filter(afasta), dia)) return SITUACAO_AFASTADO
  const deFerias = ferias.map(periodoDasFerias).some(periodo => periodo && periodo.inicio <= dia && dia <= periodo.fim)
  return deFerias ? SITUACAO_FERIAS : null
}

/** O que gravar na ficha; nulo quando nada muda. A situação que alguém pôs à mão fica como está. */
export function mudancaDaSituacao(
  ficha: Funcionario,
  devida: Automatica | null,
  dia: Dia,
): Partial<Pick<Funcionario, 'status' | 'situacaoAutomatica'>> | null {
  const atual = normalizarSituacao(ficha.status)
  const posta = ficha.situacaoAutomatica ?? null
  if (atual === SITUACAO_DESLIGADO || estaDesligada(ficha, dia)) return null
  // Neither active nor equal to the mark, so it was set by hand: the status stays and just the
  // outdated mark is cleared.
  if (atual !== SITUACAO_ATIVO && atual !== posta) return posta && { situacaoAutomatica: null }
  const status = devida ?? SITUACAO_ATIVO
  // Both fields must match to skip the write: 'Ativo' with an old 'Férias' mark and nothing due
  // still needs the mark cleared.
  return status === atual && devida === posta ? null : { status, situacaoAutomatica: devida }
}
