/*
 * Holds the pieces shared by the coordination's actions and the public page: tokens, the
 * closed-night rule, the check of what was read, and the storing and assembling of the term.
 * `guardarDesenho` writes a drawing together with the issuer, and for the venue the team, as they
 * stood at signing. `montarTermo` later finds that drawing by side and instant and prefers its
 * frozen data to the current one. The `em` in the event and in the drawing must therefore stay
 * identical.
 */
import { randomInt, timingSafeEqual } from 'node:crypto'
import type { CamposDe } from '@nuvem/comum/colecoes'
import { recusa, recusarSe } from '@nuvem/comum/erros'
import type { Transacao } from '@nuvem/servidor/banco'
import { resumoDe } from '@nuvem/servidor/segredos'
import { z } from 'zod'
import { lerDesenho } from '@/assinaturas/assinar/servidor/imagemAssinada'
import { comPadroes } from '@/shell/identidade/identidade'
import { lerEmissora } from '../../noite/servidor/lerEmissora'
import type { DesenhoDaAssinatura, Evento, ResumoDoTermo } from '../../tipos'
import type { PresencaDeEvento } from '../../tiposDaNoite'
import { type TermoDoEvento, termoDaNoite } from '../dadosDoTermo'

/** Sem as letras que se confundem ao ditar. */
const LETRAS = 'ABCDEFGHJKLMNPQRSTUVWXYZabcdefghjkmnpqrstuvwxyz23456789'
/**
 * 24 draws from an alphabet of 55 characters give about 138 bits, and `randomInt` draws from the
 * cryptographic generator without favouring any letter.
 */
const TAMANHO_DO_TOKEN = 24

export const tokenNovo = (): string =>
  Array.from({ length: TAMANHO_DO_TOKEN }, () => LETRAS[randomInt(LETRAS.length)]).join('')

/**
 * `timingSafeEqual` throws on buffers of different lengths, so both sides are hashed first to make
 * them equal in size. A null or missing `b` gives false, which is how a cleared token refuses
 * everyone.
 */
export const mesmoTexto = (a: string, b: unknown): boolean =>
  typeof b === 'string' && b !== '' && timingSafeEqual(Buffer.from(resumoDe(a)), Buffer.from(resumoDe(b)))

/**
 * Either `encerradoEm` or the status is enough to count as closed, but "Cancelado" wins over both.
 */
export const noiteFechada = ({ encerradoEm, status }: Evento): boolean =>
  status !== 'Cancelado' && (!!encerradoEm || status === 'Encerrado')

/**
 * What the page showed the signer. Having read 25000 when the total is now 30000 blocks the
 * signature; a null total skips that comparison, but the hash must still match.
 */
export const oQueSeLeu = z.object({ hash: z.string().max(40), totalCentavos: z.number().nullable() })

/** Ninguém assina uma equipe, ou um total, que mudou enquanto lia. A quem não vê dinheiro, o total não se mostrou. */
export const conferirOQueSeLeu = (
  lido: z.output<typeof oQueSeLeu> | undefined,
  hash: string,
  resumo: ResumoDoTermo | null | undefined,
): void =>
  recusarSe(
    !!lido &&
      (lido.hash !== hash || (lido.totalCentavos !== null && lido.totalCentavos !== resumo?.totalGeralCentavos)) &&
      'O termo mudou enquanto você lia. Confira de novo antes de assinar.',
  )

type Ponta = DesenhoDaAssinatura['ponta']

/** O que só começa como uma imagem não é o desenho de ninguém. */
function conferirDesenho(rubrica: string): void {
  try {
    // The decoded image isn't used; what matters is whether opening it throws.
    lerDesenho(rubrica)
  } catch {
    throw recusa('A assinatura não chegou inteira. Desenhe de novo.')
  }
}

/**
 * Event "n", signed by the venue at 2026-10-21T08:00:00Z, ends in `n__casa__1792569600000`.
 * Signing again after an annulment has another instant, so it gets its own document and the old
 * drawing stays.
 */
export const caminhoDoDesenho = (ambiente: string, eventoId: string, ponta: Ponta, em: string) =>
  `orgs/${ambiente}/eventos_assinaturas/${eventoId}__${ponta}__${Date.parse(em)}` as const

/** Com o desenho fica o que o `termo` dizia a quem assinou. */
export const guardarDesenho = (
  t: Transacao,
  ambiente: string,
  { id: eventoId, localId }: Evento,
  { ponta, em, rubricaDataUrl }: Pick<DesenhoDaAssinatura, 'ponta' | 'em' | 'rubricaDataUrl'>,
  { emissora, equipe }: TermoDoEvento,
): void => {
  conferirDesenho(rubricaDataUrl)
  // The team is kept just with the venue's drawing, since it is the venue's signature that freezes
  // it.
  const desenho = {
    eventoId,
    localId,
    ponta,
    em,
    rubricaDataUrl,
    emissora,
    ...(ponta === 'casa' && { equipe }),
  } satisfies CamposDe<'eventos_assinaturas'>
  t.criar(caminhoDoDesenho(ambiente, eventoId, ponta, em), desenho)
}

/** O termo inteiro, com os desenhos das assinaturas que valem agora. */
export async function montarTermo(
  t: Transacao,
  ambiente: string,
  evento: Evento,
  presencas: readonly PresencaDeEvento[],
): Promise<TermoDoEvento> {
  const raiz = `orgs/${ambiente}`
  const { corPrimaria, logoDataUrl } = comPadroes(await t.ler(`${raiz}/config/layout`))
  // This brings the drawings of annulled signatures as well; `desenhoDa` leaves them out by asking
  // for the exact `em` of the signature in force.
  const desenhos = await t.buscar(`${raiz}/eventos_assinaturas`, {
    filtros: [['eventoId', '==', evento.id]],
  })
  const desenhoDa = (ponta: Ponta, em: string | undefined) => desenhos.find(d => d.ponta === ponta && d.em === em)
  // A side that hasn't signed stays null, and a signature whose drawing isn't found comes back
  // with `rubricaDataUrl` undefined.
  const comDesenho = <A extends { em: string } | null>(assinatura: A, ponta: Ponta): A =>
    assinatura && { ...assinatura, rubricaDataUrl: desenhoDa(ponta, assinatura.em)?.rubricaDataUrl }
  const daCasa = desenhoDa('casa', evento.assinaturaLocal?.em)
  const emitente = {
    // O que uma das partes já assinou não passa a outra empresa.
    emissora:
      daCasa?.emissora ??
      desenhoDa('empresa', evento.assinaturaEmpresa?.em)?.emissora ??
      (await lerEmissora(t, ambiente)),
    cor: corPrimaria,
    logo: logoDataUrl || null,
  }
  // With a stored team, the term repeats what the venue signed and the current attendances serve
  // to show what changed since. Without one, the team comes from the current attendances.
  const termo = termoDaNoite(evento, presencas, emitente, daCasa?.equipe)
  return {
    ...termo,
    assinaturaLocal: comDesenho(termo.assinaturaLocal, 'casa'),
    assinaturaEmpresa: comDesenho(termo.assinaturaEmpresa, 'empresa'),
  }
}
