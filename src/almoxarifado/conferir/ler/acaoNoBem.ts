/*
 * Holds the rules and sentences for acting on one bem, as plain functions without state. Before
 * saving, provaDaAcao says which proof the company's rules ask for and faltaDaProva turns a
 * missing one into a sentence. After saving, textoDaAcao words the outcome and where the bem is
 * expected to appear. campoDoErro works on refusals, pointing each sentence at the form field it
 * talks about.
 */
import { comPontoFinal } from '@/data/texto/basico'
import type { AcaoDoBem, FormularioDaAcao } from '../../bens/acoes'
import { pedeFotoDoMomento } from '../../bens/fotoDoMomento'
import type { ResultadoDoPasso } from '../../comprovar/decisaoDoRosto'
import { pedeRostoDoAutor, pedeRostoNaEntrega } from '../../saldos/comprovacao'
import type { Ativo } from '../../tipos'
import type { RegrasDaEntrega } from '../../tiposDoMaterial'

/**
 * Both actions put the bem in a person's hands, so they share the face rule, the termo and the
 * final sentence.
 */
export const ehEntrega = (acao: AcaoDoBem): boolean => acao === 'entregar' || acao === 'passar'

export interface ProvaPedida {
  pedeRosto: boolean
  pedeFoto: boolean
}

/**
 * A baixa can ask only for the face, and a devolver only for the photo. A delivery can ask for
 * both, while the other actions, such as transferir, ask for neither.
 */
export function provaDaAcao(acao: AcaoDoBem, ativo: Ativo, regras: RegrasDaEntrega): ProvaPedida {
  const mudaDeMao = ehEntrega(acao) || acao === 'devolver'
  return {
    pedeRosto: (acao === 'baixa' && pedeRostoDoAutor(regras)) || (ehEntrega(acao) && pedeRostoNaEntrega(regras)),
    pedeFoto: mudaDeMao && pedeFotoDoMomento(ativo, regras),
  }
}

/** A entrega nunca espera pelo rosto; a baixa espera, e também o bem que pede a foto. */
export function faltaDaProva(
  acao: AcaoDoBem,
  { pedeRosto, pedeFoto }: ProvaPedida,
  passo: ResultadoDoPasso | null,
): string | null {
  // Having gone through the step is enough, whatever its result: a passo with foto null still
  // satisfies a bem that asks for the photo.
  if (passo) return null
  if (acao === 'baixa' && pedeRosto)
    return 'A empresa pede que você confirme pelo rosto antes de dar baixa (sem câmera ou sem cadastro, a janela deixa seguir com o motivo).'
  // A delivery that asks only for the face arrives here with pedeFoto false and gets null.
  return pedeFoto
    ? 'Este tipo de bem pede a foto do momento. Toque em “Tirar a foto de comprovação” (sem câmera, a janela deixa seguir com o motivo).'
    : null
}

export type CampoDaAcao = 'pessoa' | 'posto' | 'motivo'

/** De que campo a frase fala. */
export function campoDoErro(frase: string): CampoDaAcao | null {
  // Matches by words, so rewording a refusal can detach it from its field. The first match wins: a
  // sentence with both "posto" and "motivo" goes to posto.
  const texto = frase.toLowerCase()
  if (texto.includes('quem recebe')) return 'pessoa'
  if (texto.includes('posto')) return 'posto'
  return texto.includes('motivo') ? 'motivo' : null
}

/**
 * What the screen needs once the action is recorded, either on the server or in the queue.
 */
export interface ResultadoDaAcao {
  texto: string
  /** O acontecimento ainda está neste aparelho. */
  semRede: boolean
  /** Onde o bem vai aparecer quando o servidor souber; a conferência não o muda de lugar. */
  previsto?: string
  estadoNaHora: string
}

/**
 * A drawn signature outranks the face. Without one, only the result "confere" counts; any other
 * result, or no step at all, reads "sem termo".
 */
const termoColhido = (assinatura: string | null | undefined, passo: ResultadoDoPasso | null): string => {
  if (assinatura) return 'com termo assinado'
  return passo?.confirmacao?.resultado === 'confere' ? 'com o termo confirmado pelo rosto' : 'sem termo'
}

export function textoDaAcao(
  acao: AcaoDoBem,
  { pessoa, posto, volta, assinatura }: FormularioDaAcao,
  passo: ResultadoDoPasso | null,
): Pick<ResultadoDaAcao, 'texto' | 'previsto'> {
  const nomeDoPosto = posto?.nome ?? ''
  switch (acao) {
    case 'entregar':
    case 'passar':
      return {
        texto: `Entregue a ${pessoa?.nome ?? ''}, ${termoColhido(assinatura, passo)}.`,
        previsto: `Com ${pessoa?.nome ?? ''}`,
      }
    case 'devolver':
      // Only the value "posto" names a posto. A missing volta falls to the almoxarifado, so an
      // empty form gives "Recebido de volta no almoxarifado."
      return volta === 'posto'
        ? { texto: `Recebido de volta para ${comPontoFinal(nomeDoPosto)}`, previsto: `Posto: ${nomeDoPosto}` }
        : { texto: 'Recebido de volta no almoxarifado.', previsto: 'Almoxarifado' }
    case 'transferir':
      return { texto: `Transferido para ${comPontoFinal(nomeDoPosto)}`, previsto: `Posto: ${nomeDoPosto}` }
    case 'recolher':
    case 'encontrado':
      return { texto: 'De volta ao almoxarifado.', previsto: 'Almoxarifado' }
    case 'conferir':
      // The only case without previsto, because checking a bem does not move it.
      return { texto: 'Conferido hoje.' }
    case 'extravio':
      return { texto: 'Extravio registrado.', previsto: 'Extraviado' }
    case 'baixa':
      return { texto: 'Baixa registrada.', previsto: 'Baixado' }
  }
}

/**
 * Begins with a space because it is glued to a sentence that already has its full stop.
 */
export const AINDA_NO_APARELHO = ' Ficou no aparelho e sobe quando a internet voltar.'
