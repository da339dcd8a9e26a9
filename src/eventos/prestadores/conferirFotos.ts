/*
 * Checks the photos of active people against their stored faces, one after another, and turns the
 * results into sentences for the screen. Each result records the photo and the first number of the
 * face it was based on, which is how aindaVale later tells whether it still applies. The caller
 * follows the progress through a callback that can also stop the round.
 */
import type { Prestador } from '@/cadastro/prestador'
import { type ConferenciaDaFoto, conferirFotoDoCadastro } from '@/data/rosto/fotoGuardada'
import type { BiometriaFacial } from '@/ponto/tipos'

export interface ResultadoDaConferencia extends Omit<ConferenciaDaFoto, 'problema'> {
  /**
   * Adds one problem that the photo check itself does not report: it is decided here, from the
   * fotoDesatualizada flag.
   */
  problema: ConferenciaDaFoto['problema'] | 'foto-antiga'
  prestadorId: string
  fotoUrl: string
  /** O primeiro número do rosto com que a foto se comparou. */
  rostoDe: number | undefined
}

/**
 * The photo on the record wins over the one kept with the face, and an empty string means neither
 * exists. The check and aindaVale both go through here; if they chose differently, fresh results
 * would look outdated.
 */
const retratoDe = ({ fotoUrl }: Pick<Prestador, 'fotoUrl'>, rosto: BiometriaFacial | undefined): string =>
  fotoUrl || rosto?.fotoUrl || ''

/** O que se disse de uma pessoa vale enquanto a foto e o rosto dela forem os que se compararam. */
export const aindaVale = (
  { fotoUrl, rostoDe }: ResultadoDaConferencia,
  prestador: Prestador,
  rosto: BiometriaFacial | undefined,
): boolean => fotoUrl === retratoDe(prestador, rosto) && rostoDe === rosto?.descriptor?.[0]

/**
 * For results that come without a measurement. The nulls are what medidasDaConferencia tests to
 * leave a measure out of its text.
 */
const SEM_MEDIDA = { grave: false, atencao: false, score: null, tentativas: null, proporcao: null, divergencia: null }

const FOTO_ANTIGA =
  'O rosto foi refeito pelo aplicativo de campo e esta foto é ANTERIOR a essa troca. O reconhecimento na porta está correto; só o retrato está velho. Tire uma foto nova pela ficha.'

/** Um retrato de cada vez: o leitor de rostos ocupa o aparelho inteiro. */
export async function conferirFotos(
  prestadores: readonly Prestador[],
  rostos: ReadonlyMap<string, BiometriaFacial>,
  aoAvancar: (feitos: ResultadoDaConferencia[], total: number) => boolean,
): Promise<ResultadoDaConferencia[]> {
  // A record without a status counts as active.
  const ativos = prestadores.filter(p => (p.status ?? 'Ativo') === 'Ativo')
  // The faces each photo is compared with: active people with a non-empty descriptor. The person
  // being checked is taken out at each call, since otherwise they could match their own face as if
  // it were somebody else's.
  const base = ativos.flatMap(({ id, nome }) => {
    const descriptor = rostos.get(id)?.descriptor
    return descriptor?.length ? [{ id, nome, descriptor }] : []
  })
  const feitos: ResultadoDaConferencia[] = []
  for (const prestador of ativos) {
    const { id } = prestador
    const rosto = rostos.get(id)
    const retrato = retratoDe(prestador, rosto)
    // A photo flagged as outdated is not measured, as it would be compared with a face captured
    // after it. For the others, a rejected check becomes an ordinary result with its own message,
    // so one bad photo doesn't end the round.
    const conferida =
      prestador.fotoDesatualizada && retrato
        ? { ...SEM_MEDIDA, problema: 'foto-antiga' as const, recado: FOTO_ANTIGA }
        : await conferirFotoDoCadastro(
            retrato,
            rosto?.descriptor,
            base.filter(outra => outra.id !== id),
          ).catch(() => ({
            ...SEM_MEDIDA,
            problema: 'sem-foto' as const,
            recado: 'Não consegui conferir esta foto.',
          }))
    feitos.push({ ...conferida, prestadorId: id, fotoUrl: retrato, rostoDe: rosto?.descriptor?.[0] })
    // The callback gets a copy, so a list it has kept does not grow behind its back. Returning
    // false stops the round, and the results so far, this one included, are still returned.
    if (!aoAvancar([...feitos], ativos.length)) break
  }
  return feitos
}

/**
 * Only the most serious level is reported: with 2 failures and 5 warnings the sentence mentions
 * the 2 and leaves the warnings out.
 */
export function resumoDaConferencia(resultados: readonly ResultadoDaConferencia[]): string {
  const graves = resultados.filter(({ grave }) => grave).length
  const avisos = resultados.filter(({ atencao }) => atencao).length
  if (graves) return `Conferência pronta: ${graves} cadastro(s) REPROVADO(S) na autenticação — resolva antes do evento.`
  if (avisos) return `Conferência pronta: todas autenticam; ${avisos} com aviso (recapturar quando der).`
  return 'Conferência pronta: todas as fotos autenticam com a biometria guardada.'
}

/** "confiança 0.98 · rosto 31% da largura": só o que se mediu. */
export const medidasDaConferencia = ({ score, proporcao, divergencia, tentativas }: ResultadoDaConferencia): string =>
  [
    score !== null && `confiança ${score.toFixed(2)}`,
    proporcao !== null && `rosto ${Math.round(proporcao * 100)}% da largura`,
    divergencia !== null && `padrão × foto ${divergencia}`,
    (tentativas ?? 0) > 1 && `${tentativas} tentativas`,
  ]
    .filter(Boolean)
    .join(' · ')
