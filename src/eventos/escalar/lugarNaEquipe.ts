import type { Prestador } from '@/cadastro/prestador'
import { equipeNasVagas } from '../noite/contasDaNoite'
import { valor } from '../noite/valores'
import type { Escalado, Evento, Vaga } from '../tipos'
import type { PresencaDeEvento } from '../tiposDaNoite'

/** Se mais uma pessoa cabe nesta função. */
export function cabeNaVaga(
  vagas: readonly Vaga[],
  escalados: readonly Escalado[],
  funcao: string,
): { pode: boolean; motivo: string } {
  const linhas = vagas.filter(v => v.funcao === funcao && valor(v.quantidade) > 0)
  if (!linhas.length) return { pode: false, motivo: `Este evento não tem vaga de ${funcao || 'sem função'}.` }
  const lugares = linhas.reduce((soma, v) => soma + valor(v.quantidade), 0)
  const ocupados = equipeNasVagas({ escalados: [...escalados] }).filter(e => e.funcao === funcao).length
  if (ocupados < lugares) return { pode: true, motivo: '' }
  return {
    pode: false,
    motivo: `As vagas de ${funcao} já estão preenchidas (${ocupados} de ${lugares}). Aumente as vagas ou tire alguém.`,
  }
}

/** Quem tinha recusado largou o lugar: só volta se ninguém o ocupou. */
export const cabeDeVolta = (
  { vagas, escalados }: Pick<Evento, 'vagas' | 'escalados'>,
  { prestadorId, funcao, confirmacao, substituidoPorNome }: Escalado,
): ReturnType<typeof cabeNaVaga> =>
  confirmacao === 'recusado' && !substituidoPorNome
    ? cabeNaVaga(
        vagas,
        escalados.filter(e => e.prestadorId !== prestadorId),
        funcao,
      )
    : { pode: true, motivo: '' }

/** A diária de quem entra numa função: a da vaga, senão a da ficha da pessoa. */
export const diariaDaVaga = (
  vaga: Partial<Vaga> | undefined,
  pessoa: Pick<Prestador, 'diariaPadraoCentavos'> | null | undefined,
): number => {
  const daVaga = valor(vaga?.diariaCentavos)
  return daVaga > 0 ? daVaga : valor(pessoa?.diariaPadraoCentavos)
}

export const vagaDaFuncao = (vagas: readonly Vaga[], funcao: string): Vaga | undefined =>
  vagas.find(v => v.funcao === funcao)

/** O que uma presença paga, e de onde veio: a diária combinada com a pessoa, a da vaga ou a da ficha. */
export function diariaDeQuemEntra(
  evento: Pick<Evento, 'vagas' | 'escalados'>,
  prestadorId: string,
  funcao: string,
  pessoa: Pick<Prestador, 'diariaPadraoCentavos'> | null | undefined,
) {
  const combinada = valor(evento.escalados.find(e => e.prestadorId === prestadorId)?.diariaCentavos)
  const vaga = vagaDaFuncao(evento.vagas, funcao)
  const diariaOrigem = combinada > 0 || valor(vaga?.diariaCentavos) > 0 ? ('vaga' as const) : ('cadastro' as const)
  return { diariaCentavos: combinada > 0 ? combinada : diariaDaVaga(vaga, pessoa), diariaOrigem }
}

/** Quem já entrou recebe, e cobra-se, pela presença: a função na equipe, sozinha, não muda nada disso. */
export function trocaDepoisDeEntrar(
  eram: readonly Escalado[],
  sao: readonly Escalado[],
  presencas: readonly Pick<PresencaDeEvento, 'prestadorId' | 'funcao'>[],
): string | false {
  const entrou = new Map(presencas.map(p => [p.prestadorId, p.funcao]))
  const era = new Map(eram.map(e => [e.prestadorId, e.funcao]))
  // Também a quem saiu da equipe e volta a ela noutra função.
  const trocado = sao.find(
    ({ prestadorId, funcao }) =>
      entrou.has(prestadorId) && funcao !== entrou.get(prestadorId) && funcao !== era.get(prestadorId),
  )
  return (
    !!trocado &&
    `${trocado.nome} já tem presença como ${entrou.get(trocado.prestadorId)}: use “Corrigir a função”, no cartão do evento, que muda também o que se paga e o que se cobra.`
  )
}

type Reserva = NonNullable<Vaga['reservadaPara']>[number]

export const mudarReservas = (
  vagas: readonly Vaga[],
  mudar: (reservas: readonly Reserva[], vaga: Vaga) => Reserva[],
): Vaga[] => vagas.map(v => (v.reservadaPara ? { ...v, reservadaPara: mudar(v.reservadaPara, v) } : v))

/** Quem sai da equipe, ou muda de função, larga a reserva que tinha: ela o traria de volta na gravação seguinte. */
export function semReservasLargadas(
  vagas: readonly Vaga[],
  eram: readonly Escalado[] | undefined,
  sao: readonly Escalado[],
): Vaga[] {
  const continua = new Set(sao.map(e => `${e.prestadorId} ${e.funcao}`))
  const largadas = new Set(
    eram
      ?.filter(e => e.reservado && !continua.has(`${e.prestadorId} ${e.funcao}`))
      .map(e => `${e.prestadorId} ${e.funcao}`),
  )
  return mudarReservas(vagas, (reservas, { funcao }) =>
    reservas.filter(({ prestadorId }) => !largadas.has(`${prestadorId} ${funcao}`)),
  )
}
