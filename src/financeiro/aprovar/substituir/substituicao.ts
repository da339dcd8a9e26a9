import { type Dia, ehDiaIso, somarDias } from '@/data/calendario/dias'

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
  canceladaEm?: string
}

const DIAS_A_FRENTE = 90
const DIAS_DE_DURACAO = 60

export const aindaVale = ({ canceladaEm, fim }: SubstituicaoDeAprovador, hoje: Dia): boolean =>
  !canceladaEm && fim >= hoje

export const estaEmVigor = (substituicao: SubstituicaoDeAprovador, hoje: Dia): boolean =>
  aindaVale(substituicao, hoje) && substituicao.inicio <= hoje

interface Contexto {
  autorUid: string
  ehAdmin: boolean
  hoje: Dia
  existentes: readonly SubstituicaoDeAprovador[]
}

export function validarSubstituicao(
  { deUid, paraUid, inicio, fim }: NovaSubstituicao,
  { autorUid, ehAdmin, hoje, existentes }: Contexto,
): string | null {
  if (!deUid || !paraUid) return 'Escolha quem vai se ausentar e quem decide no lugar.'
  if (deUid === paraUid) return 'O substituto tem de ser outra pessoa.'
  if (deUid !== autorUid && !ehAdmin) return 'Só a própria pessoa (ou um Admin) marca a ausência dela.'
  if (!ehDiaIso(inicio) || !ehDiaIso(fim)) return 'Informe as datas de início e de fim (dia/mês/ano válidos).'
  if (fim < inicio) return 'O fim vem antes do início.'
  if (inicio < hoje) return 'O início não pode ser no passado — comece hoje ou depois.'
  if (inicio > somarDias(hoje, DIAS_A_FRENTE)) return `Marque no máximo ${DIAS_A_FRENTE} dias à frente.`
  if (fim >= somarDias(inicio, DIAS_DE_DURACAO))
    return `Um período de no máximo ${DIAS_DE_DURACAO} dias — para mais tempo, marque outro depois deste.`

  const cruzadas = existentes.filter(outra => aindaVale(outra, hoje) && outra.inicio <= fim && outra.fim >= inicio)
  const choque = (papel: 'de' | 'para', uid: string, frase: string) => {
    const outra = cruzadas.find(uma => uma[`${papel}Uid`] === uid)
    return outra ? `${outra[`${papel}Nome`] || 'esta pessoa'} ${frase}` : null
  }
  return (
    choque('de', deUid, 'já tem uma ausência marcada que se cruza com estas datas — cancele aquela antes.') ??
    choque('de', paraUid, 'também estará fora nesse período — escolha outra pessoa.') ??
    choque('para', deUid, 'está cobrindo outra pessoa nesse período — acerte aquela substituição antes.')
  )
}
