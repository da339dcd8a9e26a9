/*
 * Rules for substituting an approver, shared by the form and the server so that both judge a
 * request alike. Two predicates say whether a stored substitution is still valid and whether it is
 * in force on a given day. The validation builds on the first to find crossing periods, and gives
 * its errors by field for the form or as a single text for the server. Days are ISO strings, so
 * comparing them as text follows the calendar.
 */
import { type Dia, ehDiaIso, somarDias } from '@/data/calendario/dias'
import { porCampo, primeiroErro } from '@/data/ui/formulario/errosPorCampo'

export interface NovaSubstituicao {
  deUid: string
  paraUid: string
  inicio: Dia
  fim: Dia
  motivo?: string
}

/** Coleção `aprovacoes_substituicoes`. Os dois dias das pontas contam. */
export interface SubstituicaoDeAprovador extends NovaSubstituicao {
  id: string
  deNome: string
  paraNome: string
  /** Os dois, que são quem a lê além dos Admins. */
  participantes: string[]
  /**
   * Its presence alone ends the substitution, whatever the dates say.
   */
  canceladaEm?: string
}

/**
 * A start exactly 90 days from today is still accepted.
 */
const DIAS_A_FRENTE = 90
/**
 * Counts both end days: starting on 1 March, 29 April is day 60 and passes, while 30 April is
 * refused.
 */
const DIAS_DE_DURACAO = 60

/**
 * The last day still counts: a period ending today is valid until the day changes.
 */
export const aindaVale = ({ canceladaEm, fim }: SubstituicaoDeAprovador, hoje: Dia): boolean =>
  !canceladaEm && fim >= hoje

export const estaEmVigor = (substituicao: SubstituicaoDeAprovador, hoje: Dia): boolean =>
  aindaVale(substituicao, hoje) && substituicao.inicio <= hoje

/**
 * `hoje` comes from the caller, so the rules read no clock and one check uses a single day
 * throughout.
 */
interface Contexto {
  autorUid: string
  ehAdmin: boolean
  hoje: Dia
  existentes: readonly SubstituicaoDeAprovador[]
}

const FORA_DO_CALENDARIO = 'Informe as datas de início e de fim (dia/mês/ano válidos).'
const SEM_AS_DUAS = 'Escolha quem vai se ausentar e quem decide no lugar.'

export function errosDaSubstituicao(
  { deUid, paraUid, inicio, fim }: NovaSubstituicao,
  { autorUid, ehAdmin, hoje, existentes }: Contexto,
) {
  const comDatas = ehDiaIso(inicio) && ehDiaIso(fim)
  // Sharing one day is enough to cross: 10 to 15 crosses 15 to 20, but not 16 to 20. Until both
  // dates are valid nothing crosses, so no clash is reported on a half-filled form.
  const cruzadas = existentes.filter(
    outra => comDatas && aindaVale(outra, hoje) && outra.inicio <= fim && outra.fim >= inicio,
  )
  // `papel` picks the uid to compare and the name to show from the same side of the other
  // substitution.
  const choque = (papel: 'de' | 'para', uid: string, frase: string) => {
    const outra = cruzadas.find(uma => uma[`${papel}Uid`] === uid)
    return outra ? `${outra[`${papel}Nome`] || 'esta pessoa'} ${frase}` : null
  }
  // A false or null `texto` means the rule holds. The last three rules keep a person from being
  // absent twice, or absent while covering, in the same days; covering two people at once is
  // allowed.
  return porCampo([
    { campo: 'deUid', texto: !deUid && SEM_AS_DUAS },
    { campo: 'paraUid', texto: !paraUid && SEM_AS_DUAS },
    { campo: 'paraUid', texto: deUid === paraUid && 'O substituto tem de ser outra pessoa.' },
    {
      campo: 'deUid',
      texto: deUid !== autorUid && !ehAdmin && 'Só a própria pessoa (ou um Admin) marca a ausência dela.',
    },
    { campo: 'inicio', texto: !ehDiaIso(inicio) && FORA_DO_CALENDARIO },
    { campo: 'fim', texto: !ehDiaIso(fim) && FORA_DO_CALENDARIO },
    { campo: 'fim', texto: comDatas && fim < inicio && 'O fim vem antes do início.' },
    { campo: 'inicio', texto: inicio < hoje && 'O início não pode ser no passado — comece hoje ou depois.' },
    {
      campo: 'inicio',
      texto: inicio > somarDias(hoje, DIAS_A_FRENTE) && `Marque no máximo ${DIAS_A_FRENTE} dias à frente.`,
    },
    {
      campo: 'fim',
      texto:
        comDatas &&
        fim >= somarDias(inicio, DIAS_DE_DURACAO) &&
        `Um período de no máximo ${DIAS_DE_DURACAO} dias — para mais tempo, marque outro depois deste.`,
    },
    {
      campo: 'deUid',
      texto: choque('de', deUid, 'já tem uma ausência marcada que se cruza com estas datas — cancele aquela antes.'),
    },
    { campo: 'paraUid', texto: choque('de', paraUid, 'também estará fora nesse período — escolha outra pessoa.') },
    {
      campo: 'deUid',
      texto: choque('para', deUid, 'está cobrindo outra pessoa nesse período — acerte aquela substituição antes.'),
    },
  ])
}

export const validarSubstituicao = (nova: NovaSubstituicao, contexto: Contexto): string | null =>
  primeiroErro(errosDaSubstituicao(nova, contexto))
