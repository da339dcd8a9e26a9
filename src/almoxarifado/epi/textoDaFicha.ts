/*
 * Writes the paragraph that tells how the deliveries on a record are proved. Each line falls into
 * one of three groups: signed, confirmed by face, or without proof. The size of each group then
 * chooses the sentences and their singular or plural wording.
 */
import type { LinhaDaFichaDeEpi } from '../saldos/fichaDeEpi'

type LinhaProvada = Pick<LinhaDaFichaDeEpi, 'temAssinatura' | 'rostoEm' | 'assinadoPeloDestinatario'>

const COMPROVANTE = 'Cada linha corresponde a um comprovante de entrega registrado no sistema'
const SEMPRE =
  'O número do CA é o registrado na data da entrega, com a data em que foi consultado na fonte oficial quando informada.'

function doRosto(quantas: number): string {
  const entregas = quantas === 1 ? 'entrega foi confirmada' : 'entregas foram confirmadas'
  return `${quantas} ${entregas} pelo reconhecimento facial do próprio colaborador no ato do recebimento, sem rubrica; a data, a hora e o aparelho estão no comprovante de cada uma.`
}

function doDesenho(assinadas: number, semProva: number, peloProprio: boolean): string {
  // Quando o rosto provou todas, não há desenho de que falar.
  if (!semProva && !assinadas) return `${COMPROVANTE}.`
  // At least one line is signed here and none lacks proof, though some may have been confirmed by
  // face.
  if (!semProva)
    return `${COMPROVANTE} e assinado ${peloProprio ? 'pelo próprio colaborador ' : ''}no ato do recebimento; a imagem impressa é a assinatura colhida naquele comprovante.`
  const [foram, estao, ela] = [
    assinadas === 1 ? 'entrega foi assinada' : 'entregas foram assinadas',
    semProva === 1 ? 'entrega está' : 'entregas estão',
    semProva === 1 ? 'ela' : 'elas',
  ]
  // Stays empty when nothing was signed, so the sentence opens with the count of unproved lines.
  const colhidas = assinadas
    ? `${assinadas} ${foram} no ato do recebimento (a imagem impressa é a assinatura colhida); `
    : ''
  return `${COMPROVANTE}. ${colhidas}${semProva} ${estao} sem assinatura eletrônica — para ${ela}, a assinatura do colaborador ao lado da linha nesta ficha vale como recibo.`
}

/** Como cada entrega da ficha está provada: é o que a fiscalização lê. */
export function textoDaFichaDeEpi(linhas: readonly LinhaProvada[]): string {
  if (!linhas.length) return 'Nenhuma entrega registrada até a data de emissão.'
  const assinadas = linhas.filter(({ temAssinatura }) => temAssinatura)
  // A line with both a signature and a face counts as signed, so no line is counted twice.
  const peloRosto = linhas.filter(({ temAssinatura, rostoEm }) => !temAssinatura && rostoEm).length
  // Whatever is left over: of 5 lines, 2 signed and 1 confirmed by face leave 2.
  const semProva = linhas.length - assinadas.length - peloRosto
  const doProprio = assinadas.filter(({ assinadoPeloDestinatario }) => assinadoPeloDestinatario).length
  // With no face confirmations the first entry is 0, which the filter drops before the join. The
  // comparison is with the total of lines, so 'pelo próprio colaborador' needs the recipient's
  // signature on every one of them.
  return [peloRosto && doRosto(peloRosto), doDesenho(assinadas.length, semProva, doProprio === linhas.length), SEMPRE]
    .filter(Boolean)
    .join(' ')
}
