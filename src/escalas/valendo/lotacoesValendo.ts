import { type Dia, type Periodo, somarDias } from '@/data/calendario/dias'
import { folgaNoFeriado } from '../jornada/escala'
import { type JornadaComHistorico, jornadaNaData } from '../jornada/jornadaPorData'
import { lotacoesVividas, type Passagem, passagensDaPessoa, SEM_FIM } from '../jornada/lotacoesVividas'
import type { DiasSemServico, Lotacao, LotacaoValendo, Turno } from '../tipos'
import type { Expediente, Expedientes } from './expedientes'

interface OQueSeSabe {
  /** Sem eles, só se juntam as passagens da pessoa pelos postos. */
  expedientes?: Expedientes
  /** Os da pessoa: dizem onde ela estava antes de chegar ao posto. */
  turnos?: readonly Pick<Turno, 'postoId' | 'data' | 'estado'>[]
  /** A última lotação da lista ainda não se gravou, e põe a pessoa no posto deste dia em diante. */
  desde?: Dia
}

const noutroPosto = (de: Dia, ate: Dia): DiasSemServico => ({ de, ate, porque: 'outro-posto', nome: null })

function porqueFolga(jornada: JornadaComHistorico, dia: Dia, expediente: Expediente): DiasSemServico['porque'] | null {
  if (!expediente.aberto) return expediente.porque
  return expediente.feriado && folgaNoFeriado(jornadaNaData(jornada, dia).tipoJornada) ? 'folga-do-feriado' : null
}

/**
 * Os dias do período em que o posto não abre, ou em que esta jornada folga no feriado dele. De quem não tem o posto na lotação, e sim
 * no livro, passe o de cada dia.
 */
export function diasSemExpediente(
  jornada: JornadaComHistorico,
  posto: string | ((dia: Dia) => string | null),
  periodo: Periodo,
  { diferentes, noDia }: Expedientes,
): DiasSemServico[] {
  const trechos: DiasSemServico[] = []
  const juntar = (dia: Dia, expediente: Expediente) => {
    const porque = porqueFolga(jornada, dia, expediente)
    if (!porque) return
    const nome = porque === 'desativado' ? null : expediente.feriado
    const ultimo = trechos.at(-1)
    if (ultimo?.porque === porque && ultimo.nome === nome && somarDias(ultimo.ate, 1) === dia) ultimo.ate = dia
    else trechos.push({ de: dia, ate: dia, porque, nome })
  }
  // Na reserva técnica, a lotação não tem posto.
  if (typeof posto !== 'function') for (const [dia, expediente] of diferentes(posto, periodo)) juntar(dia, expediente)
  else for (let dia = periodo.de; dia <= periodo.ate; dia = somarDias(dia, 1)) juntar(dia, noDia(posto(dia), dia))
  return trechos
}

/** A lotação com os dias do período em que folga por ser feriado, ou em que o posto não abre. */
export const comOsFeriados = (lotacao: Lotacao, periodo: Periodo, expedientes: Expedientes): LotacaoValendo => ({
  ...lotacao,
  semServico: diasSemExpediente(lotacao, lotacao.postoId, periodo, expedientes),
})

/** Quem muda de posto no formulário estava antes noutro, que já não se vê: contam-se aqui também esses dias. */
function aPartirDe(passagens: readonly Passagem[], porGravar: Lotacao, desde: Dia): Passagem[] {
  const [livreDesde = ''] = passagens
    .flatMap(({ fim }) => (fim <= desde ? fim : []))
    .sort()
    .reverse()
  return passagens.map(passagem =>
    passagem.lotacao === porGravar ? { ...passagem, chegou: desde, inicio: livreDesde } : passagem,
  )
}

type SemDono = 'id' | 'funcionarioId'

/**
 * As lotações de uma pessoa como valem em cada dia do período: uma, em vigor, por cada passagem por um posto, com os dias em que ela não
 * pede trabalho. `folgaNaData` e quem a usa respondem por elas sem saber de feriados, fechos nem transferências.
 */
export function lotacoesValendo(lotacoes: readonly Lotacao[], periodo: Periodo, sabe?: OQueSeSabe): LotacaoValendo[]
export function lotacoesValendo(
  lotacoes: readonly Omit<Lotacao, SemDono>[],
  periodo: Periodo,
  sabe?: OQueSeSabe,
): Omit<LotacaoValendo, SemDono>[]
export function lotacoesValendo(
  lotacoes: readonly Omit<Lotacao, SemDono>[],
  periodo: Periodo,
  { expedientes, turnos = [], desde }: OQueSeSabe = {},
): LotacaoValendo[] {
  const vividas = lotacoesVividas(lotacoes as readonly Lotacao[])
  const passagens = passagensDaPessoa(vividas)
  return (desde ? aPartirDe(passagens, vividas.at(-1)!, desde) : passagens)
    .filter(({ inicio, fim }) => inicio <= periodo.ate && fim > periodo.de)
    .map(({ lotacao, inicio, chegou, fim }): LotacaoValendo => {
      const { postoId } = lotacao
      const semServico = expedientes ? diasSemExpediente(lotacao, postoId, periodo, expedientes) : []
      if (inicio) semServico.push(noutroPosto('', somarDias(inicio, -1)))
      if (fim < SEM_FIM) semServico.push(noutroPosto(fim, SEM_FIM))
      for (const { data, estado, postoId: onde } of turnos)
        if (onde !== postoId && estado !== 'recusado' && inicio <= data && data < chegou)
          semServico.push(noutroPosto(data, data))
      return semServico.length || lotacao.status !== 'Ativo' ? { ...lotacao, status: 'Ativo', semServico } : lotacao
    })
}
