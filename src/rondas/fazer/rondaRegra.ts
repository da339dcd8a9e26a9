/*
 * Keeps a lap tied to the patrol rule in force when it was made. Stamping copies the points and,
 * for a base-point patrol, the windows into a plain record; reading takes that record from the
 * lap, or today's patrol when the lap has none that is usable. The ordered points and the notice
 * about recalculated laps build on that same choice between stamped and current.
 */
import { agoraEmISO, paraISO } from '@/data/calendario/fuso'
import type { ExecucaoRonda, JanelaBase, PontoDeRonda, RegraDaRonda, Ronda } from '../tipos'

/**
 * Optional fields are left out rather than written as undefined. A tolerance or target of 0 and
 * `ativa: false` are kept, because they are compared with undefined, and `pontoIds` is copied so
 * the two windows do not share a list.
 */
const copiarJanela = ({ id, inicio, fim, pontoIds, toleranciaMin, ativa, modo, metaPct }: JanelaBase): JanelaBase => ({
  id,
  inicio,
  fim,
  pontoIds: [...pontoIds],
  ...(toleranciaMin !== undefined && { toleranciaMin }),
  ...(ativa !== undefined && { ativa }),
  ...(modo && { modo }),
  ...(metaPct !== undefined && { metaPct }),
})

/** A regra da ronda como é agora: a execução que a leva não muda quando a ronda mudar. */
export function carimbarRegra(
  { tipo, checkpoints, janelasBase }: Pick<Ronda, 'tipo' | 'checkpoints' | 'janelasBase'>,
  carimbadaEm = agoraEmISO(),
): RegraDaRonda {
  // Any other type, or none, is stamped as 'percurso', and then the windows are not copied.
  const ehBase = tipo === 'permanencia'
  return {
    carimbadaEm,
    tipo: ehBase ? 'permanencia' : 'percurso',
    checkpoints: (checkpoints ?? []).map(({ id, nome, lat, lng, raioM, ordem }) => ({
      id,
      nome,
      lat,
      lng,
      raioM,
      ordem,
    })),
    ...(ehBase && janelasBase?.length && { janelasBase: janelasBase.map(copiarJanela) }),
  }
}

export interface RegraQueVale {
  checkpoints: RegraDaRonda['checkpoints']
  janelasBase: JanelaBase[]
  /** Falso: a execução é de antes de a regra se guardar, e vale a da ronda como é hoje. */
  congelada: boolean
}

export function regraDaExecucao(
  execucao: Partial<Pick<ExecucaoRonda, 'regra'>> | null | undefined,
  ronda: Partial<Pick<Ronda, 'checkpoints' | 'janelasBase'>> | null | undefined,
): RegraQueVale {
  const regra = execucao?.regra
  // A stamped rule with neither points nor windows does not count as frozen, so today's patrol is
  // used.
  const congelada = !!regra && !!(regra.checkpoints?.length || regra.janelasBase?.length)
  // Both lists come from the same source: a frozen rule without windows gives an empty list, not
  // the patrol's current ones.
  const { checkpoints = [], janelasBase = [] } = (congelada ? regra : ronda) ?? {}
  return { checkpoints, janelasBase, congelada }
}

/** Os pontos da volta, com o que cada um pede hoje para se confirmar. */
export function pontosDaVolta(
  execucao: Pick<ExecucaoRonda, 'regra'>,
  ronda: Pick<Ronda, 'checkpoints' | 'janelasBase'> | undefined,
): PontoDeRonda[] {
  // Today's fields go in first and the stamped ones over them: a radius stamped as 30 stays 30
  // even if it is now 50, while fields the stamp lacks come from today. A point since removed
  // keeps just what was stamped.
  const deHoje = new Map(ronda?.checkpoints.map(ponto => [ponto.id, ponto]))
  return regraDaExecucao(execucao, ronda)
    .checkpoints.map(ponto => ({ ...deHoje.get(ponto.id), ...ponto }))
    .sort((a, b) => a.ordem - b.ordem)
}

export function avisoDeRegraAntiga(
  execucoes: readonly Partial<Pick<ExecucaoRonda, 'regra' | 'iniciadaEm'>>[] | null | undefined,
  ronda: { atualizadoEm?: unknown } | null | undefined,
): string | null {
  // Looks at whether a rule is present at all, so a lap stamped with an empty rule is not counted
  // here.
  const semRegra = (execucoes ?? []).filter(({ regra }) => !regra)
  if (!semRegra.length) return null
  const mudouEm = paraISO(ronda?.atualizadoEm)
  const [ultima = ''] = semRegra.map(({ iniciadaEm = '' }) => iniciadaEm).sort((a, b) => (a < b ? 1 : -1))
  if (mudouEm && mudouEm < ultima) return null
  const quantas =
    semRegra.length === 1
      ? 'Uma volta deste período é anterior'
      : `${semRegra.length} voltas deste período são anteriores`
  return `${quantas} ao registro automático da regra (pontos, raio, janelas e meta) e foi recalculada com o cadastro atual da ronda. Se o cadastro mudou desde então, os números podem diferir do relatório emitido na época.`
}
