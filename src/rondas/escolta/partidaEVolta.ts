/*
 * Lists what still stops a mission from starting or from closing, compares the equipment that left
 * with what came back, and checks the custody form filled in at both moments. Departure reads
 * cautelaSaida and the pickup inspections; closing reads cautelaVolta and the return inspections.
 * The functions are pure: they return lists of phrases or pendencies, and an empty list means
 * nothing is missing.
 */
import type { PendenciaDaEscolta } from './pendencias'
import type { CautelaDaEscolta, Escolta } from './tipos'
import { CARGAS_MINIMAS, FOTOS_DA_CAUTELA, type FotoDaCautela, ROTULOS_DO_STATUS } from './vocabulario'

const DA_MUNICAO = 'Munição da escolta — IN 340'

/**
 * None of these can be waived by the office, so liberavel is fixed at false.
 */
const falta = (chave: string, texto: string, fonte = ''): PendenciaDaEscolta => ({
  chave,
  texto,
  fonte,
  liberavel: false,
})

/**
 * Wrong status, custody and vehicle inspections are all gathered in one pass, so the crew sees
 * everything missing at once.
 */
export function faltasParaIniciar({
  status,
  equipe,
  viaturas,
  cautelaSaida,
  vistorias,
}: Pick<Escolta, 'status' | 'equipe' | 'viaturas' | 'cautelaSaida' | 'vistorias'>): PendenciaDaEscolta[] {
  return [
    ...(status === 'planejada' ? [] : [falta('status', `A missão está ${ROTULOS_DO_STATUS[status].toLowerCase()}.`)]),
    ...equipe.flatMap(({ uid, nome }) => {
      const cautela = cautelaSaida[uid]
      // Custody is keyed by uid, so a crew member without one cannot have confirmed anything and
      // counts as missing.
      if (!uid || !cautela) return [falta(`cautela-${uid}`, `${nome} ainda não confirmou a arma e o colete.`)]
      if (cautela.cargas >= CARGAS_MINIMAS) return []
      const texto = `${nome}: ${cautela.cargas} carga(s); o mínimo é ${CARGAS_MINIMAS} por arma.`
      return [falta(`cargas-${uid}`, texto, DA_MUNICAO)]
    }),
    ...viaturas
      .filter(({ veiculoId }) => !vistorias[veiculoId]?.retiradaId)
      .map(({ veiculoId, placa }) => falta(`vistoria-${veiculoId}`, `${placa}: falta a vistoria de retirada.`)),
  ]
}

export function faltasParaEncerrar({
  status,
  equipe,
  viaturas,
  cautelaVolta,
  vistorias,
}: Pick<Escolta, 'status' | 'equipe' | 'viaturas' | 'cautelaVolta' | 'vistorias'>): PendenciaDaEscolta[] {
  // Return only asks that custody was handed back; a shortage of ammunition does not block closing
  // and shows up in diferencasNaVolta instead.
  return [
    ...(status === 'entregue' ? [] : [falta('status', 'Só se encerra depois da entrega.')]),
    ...equipe
      .filter(({ uid }) => !uid || !cautelaVolta[uid])
      .map(({ uid, nome }) => falta(`volta-${uid}`, `${nome} ainda não devolveu a arma e o colete.`)),
    ...viaturas
      .filter(({ veiculoId }) => !vistorias[veiculoId]?.devolucaoId)
      .map(({ veiculoId, placa }) => falta(`devolucao-${veiculoId}`, `${placa}: falta a vistoria de devolução.`)),
  ]
}

/** O que saiu de um jeito e voltou de outro. */
export const diferencasNaVolta = ({
  equipe,
  cautelaSaida,
  cautelaVolta,
}: Pick<Escolta, 'equipe' | 'cautelaSaida' | 'cautelaVolta'>): { uid: string; nome: string; texto: string }[] =>
  equipe.flatMap(({ uid, nome }) => {
    const saiu = cautelaSaida[uid]
    const voltou = cautelaVolta[uid]
    // Without both records there is nothing to compare, and faltasParaEncerrar already reports the
    // missing return.
    if (!saiu || !voltou) return []
    // Only a drop in ammunition is reported: leaving with 24 and returning with 20 gives a phrase,
    // while returning with 24 or more gives none. Comparisons that yield false are removed by the
    // flatMap.
    return [
      voltou.armaId !== saiu.armaId &&
        `voltou com outra arma (${voltou.armaDesc || 'nenhuma'}; saiu com ${saiu.armaDesc || 'nenhuma'})`,
      voltou.coleteId !== saiu.coleteId && `voltou com outro colete (${voltou.coleteDesc || 'nenhum'})`,
      voltou.cargas < saiu.cargas && `voltou com ${voltou.cargas} carga(s); saiu com ${saiu.cargas}`,
    ].flatMap(texto => (texto ? [{ uid, nome, texto }] : []))
  })

export interface EntradaDaCautela extends Pick<CautelaDaEscolta, 'pessoa' | 'integra' | 'avaria'> {
  momento: 'saida' | 'volta'
  fotos: Partial<Record<FotoDaCautela, string | null>>
}

const semFoto = (fotos: EntradaDaCautela['fotos'], qual: FotoDaCautela) =>
  !fotos[qual] && `Falta a foto: ${FOTOS_DA_CAUTELA[qual].toLowerCase()}.`

/**
 * Each field holds its error phrase or false, so a form can show the message beside the right
 * input. The integra value has three states: null means not answered yet, and false makes the
 * damage description compulsory, with at least five characters after trimming.
 */
export const errosDaCautela = ({ momento, fotos, pessoa, integra, avaria }: EntradaDaCautela) => ({
  arma: semFoto(fotos, 'arma'),
  colete: semFoto(fotos, 'colete'),
  municao: semFoto(fotos, 'municao'),
  pessoa:
    pessoa.trim().length < 3 &&
    (momento === 'saida' ? 'Diga quem entregou o material a você.' : 'Diga quem está recebendo o material de volta.'),
  integra: momento === 'volta' && integra === null && 'Diga se o material voltou íntegro.',
  avaria:
    momento === 'volta' && integra === false && avaria.trim().length < 5 && 'Descreva o que o material tem (avaria).',
})

export const faltasDaCautela = (entrada: EntradaDaCautela): string[] =>
  Object.values(errosDaCautela(entrada)).flatMap(frase => frase || [])
