import type { SituacaoDoDia } from '@/data/calendario/situacaoDoDia'
import { quantidadeComNome } from '@/data/calendario/textos'
import { pluralizar } from '@/data/texto/basico'
import { rotulosDaPresenca } from '@/escalas/agenda/turno'
import type { PresencaDaPessoa } from '@/ponto/conferir/presenca/presencaAoVivo'

export interface ChegadaDaPessoa {
  funcionarioId: string
  nome: string
  posto: string
  status: SituacaoDoDia
  atrasoMin: number
  horaEntrada?: string
  temHorario: boolean
  trabalhaHoje: boolean
  lugar?: PresencaDaPessoa['lugar']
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

export const fraseSemComoConfirmar = (quantas: number): string =>
  `${rotulosDaPresenca['sem-fonte']} de ${pluralizar(quantas, 'pessoa', 'pessoas')}.`

export const fraseAntesDaHora = (esperados: number): string =>
  `Ninguém devia ter chegado até agora. Hoje ${pluralizar(esperados, 'pessoa é esperada', 'pessoas são esperadas')}.`

/** Outra está no lugar dela, ou o que se diz dela é da noite de ontem. Quem lá está desde então pode ser esperado também hoje. */
const naoEDeHoje = ({ status, lugar }: ChegadaDaPessoa): boolean =>
  lugar?.postoId === null || (!!lugar?.deOntem && (status !== 'neutro' || !lugar.ocupado))

/** De quem ainda tem tempo de chegar, ou acabou de ser chamado, não se diz nada. */
const jaDevia = ({ status, horaEntrada, lugar }: ChegadaDaPessoa): boolean =>
  status !== 'neutro' || !!horaEntrada || !!lugar?.porSaber

/** Dos que já deviam ter chegado: quem chegou na hora, quem se atrasou, quem não veio e de quem não há como saber. */
export function resumoDaChegada(pessoas: readonly ChegadaDaPessoa[], limite = Number.POSITIVE_INFINITY) {
  const doDia = pessoas.filter(
    pessoa => pessoa.trabalhaHoje && !NAO_SE_ESPERA.has(pessoa.status) && !naoEDeHoje(pessoa),
  )
  const esperadas = doDia.filter(pessoa => pessoa.temHorario && jaDevia(pessoa))
  const semHorario = doDia.filter(({ temHorario }) => !temHorario).length
  const porChegar = doDia.length - semHorario - esperadas.length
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
  const semComoConfirmar = esperadas.filter(({ lugar }) => lugar?.porSaber).length
  return {
    noHorario: esperadas.length - atrasados.length - faltando.length - semComoConfirmar,
    atrasados: osMaiores(atrasados, limite),
    faltando: osMaiores(faltando, limite),
    semComoConfirmar,
    esperados: esperadas.length,
    porChegar,
    semHorario,
    textoDaCobertura: semHorario
      ? `${quantidadeComNome(semHorario, 'pessoa não tem', 'pessoas não têm')} horário de entrada cadastrado e não entra nesta conta`
      : '',
  }
}
