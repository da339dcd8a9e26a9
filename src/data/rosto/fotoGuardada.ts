/*
 * Checks whether the photo stored in a person's record still shows a usable face that agrees with
 * their stored biometrics. The photo is opened, drawn on a canvas and run through the detector;
 * the measurements then go to a verdict that settles whose face it is before looking at framing.
 * Failures to open or prepare the image end as 'inconclusivo', kept apart from a photo in which no
 * face was found. Distances and proportions are rounded to three decimals before they are judged,
 * so the verdict and the message use the same numbers.
 */
import { abrirImagem } from '../aparelho/fotos'
import { type Descritor, emTresCasas, faceDistance } from './descritor'
import { detectarRostoEmFoto, loadFaceModels } from './face'
import { LIMIAR_DE_RECADASTRO } from './faceLimiar'
import { contarPontosFora } from './marcos'
import { redesenhar } from './quadro'
import { confundeComOutro, pareceOutraPessoa } from './vereditoDoCadastro'

const PROPORCAO_MINIMA_DO_ROSTO = 0.18
/**
 * A fraction of the photo's side, not pixels: on a canvas 640 wide, a face starting less than 19.2
 * pixels from the left edge counts as touching it.
 */
const MARGEM_DA_BORDA = 0.03
const LARGURA_DA_CONFERENCIA = 640

export type ProblemaDaFoto =
  | 'sem-foto'
  | 'inconclusivo'
  | 'sem-rosto-na-foto'
  | 'foto-de-outra-pessoa'
  | 'descolado-do-cadastro'
  | 'rosto-parcial'
  | 'rosto-pequeno'
  | 'ok'

export interface ConferenciaDaFoto {
  problema: ProblemaDaFoto
  grave: boolean
  atencao: boolean
  recado: string
  score: number | null
  tentativas: number | null
  /** A largura do rosto sobre a da foto. */
  proporcao: number | null
  /** A distância do rosto da foto à biometria guardada. */
  divergencia: number | null
}

export interface MedidasDaFoto {
  proporcao: number
  naBorda: boolean
  pontosFora: number
  divergencia: number | null
  distOutro: number | null
  nomeOutro?: string
}

const GRAVES: readonly ProblemaDaFoto[] = ['sem-rosto-na-foto', 'foto-de-outra-pessoa', 'descolado-do-cadastro']

/**
 * The measurements start as null and stay so on every early exit; conferirFotoDoCadastro fills
 * them in once a face has been found.
 */
const conferencia = (problema: ProblemaDaFoto, recado: string): ConferenciaDaFoto => ({
  problema,
  grave: GRAVES.includes(problema),
  atencao: problema === 'rosto-parcial' || problema === 'rosto-pequeno',
  recado,
  score: null,
  tentativas: null,
  proporcao: null,
  divergencia: null,
})

/**
 * Runs only after both identity checks have passed, which is why its messages can say that the
 * reading agrees with the stored biometrics.
 */
function avaliarEnquadramento({ proporcao, naBorda, pontosFora, divergencia }: MedidasDaFoto): ConferenciaDaFoto {
  // Points outside the frame take precedence over a face near the edge, so only one of the two
  // notes appears. With neither, this is false and is filtered out below.
  const corte =
    pontosFora > 0 ? `${pontosFora} ponto(s) do rosto fora do quadro` : naBorda && 'rosto encostado na borda'
  // Exactly 0.18 is accepted. The percentage is rounded, so 0.179 is flagged yet shown as 18%.
  const pequeno = proporcao < PROPORCAO_MINIMA_DO_ROSTO && `rosto pequeno (${Math.round(proporcao * 100)}% da largura)`
  const notas = [corte, pequeno].filter(Boolean).join(' · ')
  if (!notas)
    return conferencia(
      'ok',
      divergencia === null
        ? 'Rosto inteiro e legível (sem biometria guardada para comparar).'
        : `Autentica: o rosto da foto bate com a biometria guardada (distância ${divergencia}) e não confunde com ninguém da base.`,
    )
  const leitura =
    divergencia === null
      ? 'não há biometria guardada para comparar'
      : `a leitura CONFERE com a biometria guardada (distância ${divergencia})`
  // A face both cut off and small is classed as 'rosto-parcial', with both notes in the message.
  return conferencia(
    corte ? 'rosto-parcial' : 'rosto-pequeno',
    `Funciona, mas recapture quando der: ${notas}. Ainda assim, ${leitura} — a porta deve reconhecer.`,
  )
}

/**
 * The order matters: a photo that meets both identity conditions is reported as someone else's,
 * the message that can name that person, and framing is judged last.
 */
export function avaliarFotoGuardada(medidas: MedidasDaFoto): ConferenciaDaFoto {
  const { divergencia, distOutro, nomeOutro } = medidas
  if (confundeComOutro(divergencia, distOutro))
    return conferencia(
      'foto-de-outra-pessoa',
      `Esta foto bate MAIS com ${nomeOutro || 'outra pessoa da base'} (distância ${distOutro}) do que com a biometria deste cadastro${divergencia === null ? '' : ` (${divergencia})`} — foto trocada ou cadastro errado. Confira a ficha.`,
    )
  if (pareceOutraPessoa(divergencia))
    return conferencia(
      'descolado-do-cadastro',
      `O rosto desta foto NÃO bate com a biometria guardada (distância ${divergencia}, limite ${LIMIAR_DE_RECADASTRO}) — a foto é de outra captura. Recapture para alinhar os dois.`,
    )
  return avaliarEnquadramento(medidas)
}

type Base = readonly { descriptor?: Descritor | null; nome?: string }[]

/**
 * Each entry counts as another person, and entries carry no id to compare, so the caller must
 * leave the person's own record out of the base. Entries without a descriptor are passed over, and
 * on a tie the first one stays.
 */
function maisParecido(leitura: Descritor, base: Base): Pick<MedidasDaFoto, 'distOutro' | 'nomeOutro'> {
  let [menor, nomeOutro]: [number, string | undefined] = [Infinity, undefined]
  for (const { descriptor, nome } of base) {
    const distancia = descriptor?.length ? faceDistance(leitura, descriptor) : Infinity
    if (distancia < menor) [menor, nomeOutro] = [distancia, nome]
  }
  // Null rather than Infinity when nobody in the base has a face to compare.
  return { distOutro: menor < Infinity ? emTresCasas(menor) : null, nomeOutro }
}

/** Nulo também quando falta o motor, ou a foto é de outro site e não se deixa ler: não é uma foto sem rosto. */
async function prepararFoto(imagem: HTMLImageElement): Promise<HTMLCanvasElement | null> {
  // Only enlarges: a photo 320 wide is doubled to 640, while one 1280 wide keeps its size.
  const escala = Math.max(1, LARGURA_DA_CONFERENCIA / imagem.naturalWidth)
  try {
    // Loaded inside the try so that a missing engine ends as null, and the caller reports an
    // inconclusive check instead of a photo without a face.
    await loadFaceModels()
    const tela = redesenhar(imagem, Math.round(imagem.naturalWidth * escala), Math.round(imagem.naturalHeight * escala))
    // The pixel itself is discarded. Reading it makes the browser throw here if the image came
    // from another site without permission, before detection depends on those pixels.
    tela.getContext('2d')?.getImageData(0, 0, 1, 1)
    return tela
  } catch {
    return null
  }
}

export async function conferirFotoDoCadastro(
  endereco: string | null | undefined,
  guardado: Descritor | null | undefined,
  base: Base,
): Promise<ConferenciaDaFoto> {
  if (!endereco) return conferencia('sem-foto', 'Sem foto guardada — não dá para conferir por aqui.')
  // The anonymous request comes first because it lets the canvas be read when the server allows
  // it. The plain retry may open an image whose pixels stay unreadable, which prepararFoto then
  // catches.
  const imagem = await abrirImagem(endereco, 'anonymous')
    .catch(() => abrirImagem(endereco))
    .catch(() => null)
  if (!imagem)
    return conferencia('inconclusivo', 'Não consegui abrir a foto (link ou internet) — conferência não concluída.')
  const foto = await prepararFoto(imagem)
  if (!foto) return conferencia('inconclusivo', 'Não consegui preparar a imagem para conferir.')
  const rosto = await detectarRostoEmFoto(foto)
  if (!rosto)
    return conferencia(
      'sem-rosto-na-foto',
      'Nenhum rosto encontrado nesta foto, nem nas 5 tentativas do detector (muito escura, de lado ou sem rosto). Recapture.',
    )
  const { box, landmarks, descriptor, score, tentativas } = rosto
  // Box and canvas are in the same enlarged pixels, so the scale cancels out and the ratio holds
  // for the original photo.
  const proporcao = emTresCasas(box.width / foto.width)
  const divergencia = guardado?.length ? emTresCasas(faceDistance(descriptor, guardado)) : null
  // O queixo rente à borda de baixo é o comum numa foto 3×4.
  const margem = Math.min(box.x / foto.width, 1 - (box.x + box.width) / foto.width, box.y / foto.height)
  // The margin is the smallest of the left, right and top gaps, and turns negative when the box
  // runs past the frame, which also counts as touching the edge.
  const avaliada = avaliarFotoGuardada({
    proporcao,
    divergencia,
    naBorda: margem < MARGEM_DA_BORDA,
    pontosFora: contarPontosFora(landmarks, foto.width, foto.height),
    ...maisParecido(descriptor, base),
  })
  // The verdict is spread first so that the measured values replace its nulls.
  return { ...avaliada, score, tentativas, proporcao, divergencia }
}
