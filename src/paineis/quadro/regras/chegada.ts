import type { SituacaoDoDia } from '@/data/calendario/situacaoDoDia'
import { quantidadeComNome } from '@/data/calendario/textos'

export interface ChegadaDaPessoa {
  funcionarioId: string
  nome: string
  posto: string
  status: SituacaoDoDia
  atrasoMin: number
  horaEntrada?: string
  temHorario: boolean
  trabalhaHoje: boolean
}

export interface LinhaDaChegada {
  funcionarioId: string
  nome: string
  posto: string
  horaEntrada: string
  atrasoMin: number
  estado: 'atrasado' | 'nao-apareceu'
}

/** Os mesmos que a presença deixa fora da conta. */
const NAO_SE_ESPERA: ReadonlySet<SituacaoDoDia> = new Set(['folga', 'externo', 'atestado', 'abono'])

const osMaiores = (linhas: LinhaDaChegada[], limite: number): LinhaDaChegada[] =>
  linhas.sort((a, b) => b.atrasoMin - a.atrasoMin).slice(0, Math.max(0, limite))

/** Quem chegou na hora, quem se atrasou e quem não veio. Quem ainda tem tempo de chegar está no horário. */
export function resumoDaChegada(pessoas: readonly ChegadaDaPessoa[], limite = Number.POSITIVE_INFINITY) {
  const doDia = pessoas.filter(({ trabalhaHoje, status }) => trabalhaHoje && !NAO_SE_ESPERA.has(status))
  const esperadas = doDia.filter(({ temHorario }) => temHorario)
  const semHorario = doDia.length - esperadas.length
  const linhas = (status: SituacaoDoDia, estado: LinhaDaChegada['estado']) =>
    esperadas
      .filter(pessoa => pessoa.status === status)
      .map(({ funcionarioId, nome, posto, horaEntrada = '', atrasoMin }) => ({
        funcionarioId,
        nome,
        posto,
        horaEntrada,
        atrasoMin: Math.max(0, Math.round(atrasoMin)),
        estado,
      }))
  const atrasados = linhas('atraso', 'atrasado')
  const faltando = linhas('falta', 'nao-apareceu')
  return {
    noHorario: esperadas.length - atrasados.length - faltando.length,
    atrasados: osMaiores(atrasados, limite),
    faltando: osMaiores(faltando, limite),
    esperados: esperadas.length,
    semHorario,
    textoDaCobertura: semHorario
      ? `${quantidadeComNome(semHorario, 'pessoa não tem', 'pessoas não têm')} horário de entrada cadastrado e não entra nesta conta`
      : '',
  }
}
