import type { PresencaDeEvento } from './tiposDaNoite'

/** Pelo CPF digitado, com a foto de quem o digitou ou sem ela; pela coordenação; ou só a saída, que ela justificou. */
export type SemOReconhecimento = 'cpf' | 'cpfSemFoto' | 'coordenacao' | 'saida'

type ComoPassou = Pick<
  PresencaDeEvento,
  'lancadaPelaCoordenacao' | 'checkinPorCpf' | 'saidaPorCpf' | 'cpfSemFoto' | 'saidaEm' | 'saidaJustificada'
>

export const foiPeloCpf = ({
  lancadaPelaCoordenacao,
  checkinPorCpf,
  saidaPorCpf,
}: Pick<PresencaDeEvento, 'lancadaPelaCoordenacao' | 'checkinPorCpf' | 'saidaPorCpf'>): boolean =>
  !lancadaPelaCoordenacao && !!(checkinPorCpf || saidaPorCpf)

/** Como se soube de alguém numa noite; nulo, se o rosto o disse à entrada e à saída. */
export function semOReconhecimento(presenca: ComoPassou): SemOReconhecimento | null {
  if (presenca.lancadaPelaCoordenacao) return 'coordenacao'
  if (foiPeloCpf(presenca)) return presenca.cpfSemFoto ? 'cpfSemFoto' : 'cpf'
  return !presenca.saidaEm && presenca.saidaJustificada ? 'saida' : null
}

const RESSALVAS: Record<SemOReconhecimento, string> = {
  cpf: 'que digitaram o CPF e foram fotografadas',
  cpfSemFoto: 'que digitaram o CPF, sem foto',
  coordenacao: 'com o horário lançado pela coordenação',
  saida: 'com a saída justificada pela coordenação',
}

/** Segue-se a "por reconhecimento facial"; vazia, se foi assim com todos. */
export function ressalvaDoReconhecimento(equipe: readonly (SemOReconhecimento | null | undefined)[]): string {
  const partes = Object.entries(RESSALVAS).flatMap(([como, texto]) => {
    const quantos = equipe.filter(um => um === como).length
    return quantos ? `${quantos} pessoa(s), ${texto}` : []
  })
  return partes.length ? `, exceto para ${partes.join(', e para ')}` : ''
}
