/*
 * Works out, without sending anything, what it takes to cancel a hiring or to move its admission
 * date in the eSocial. Both plans narrow the person's events to the current ambiente, then to the
 * current contract, and return the locks that block the operation, the accepted events to exclude
 * in order and the pending ones to discard. Months are compared as ISO text, so the year-month
 * form must be kept throughout.
 */
import type { AmbienteDoEsocial } from '@/cadastro/esocial/ambiente'
import { situacaoDoMesNoEsocial } from '@/cadastro/esocial/competencia'
import { aindaSeDescarta, estaMarcado } from '@/cadastro/esocial/situacoes'
import type { Funcionario } from '@/cadastro/tipos'
import { type Dia, ehDiaIso } from '@/data/calendario/dias'
import { diaBr, mesBr } from '@/data/calendario/textos'
import { matriculaNoEsocial } from '../../admissao/contrato'
import {
  aceitos,
  admissaoViva,
  desligamentosEmVigor,
  diaDoDesligamento,
  doAmbiente,
  ESOCIAL_DESLIGADO,
  type EventoDaPessoa,
  estaACaminho,
  exclusoesDe,
  matriculaDoEvento,
  noCaminhoDe,
  travaDoQueEstaEmVoo,
} from '../vinculo'

export interface PessoaNoGoverno {
  ficha: Funcionario
  ambiente: AmbienteDoEsocial
  convivencia: boolean
  eventos: readonly EventoDaPessoa[]
  /** Os S-1299 e S-1298 da empresa. */
  fechamentos: readonly EventoDaPessoa[]
}

/** O governo só apaga um evento depois dos que dependem dele. */
const ORDEM_DAS_EXCLUSOES = ['S-2299', 'S-2298', 'S-1210', 'S-1200', 'S-1280', 'S-2230', 'S-2206', 'S-2205', 'S-2200']
const DA_FOLHA = ['S-1210', 'S-1200']

/**
 * Gives a comparable month: '2024-05' stays as it is, the yearly '2024' of the 13th salary becomes
 * '2024-12', and a missing competencia becomes ''.
 */
const mesDe = ({ competencia = '' }: EventoDaPessoa) =>
  competencia.length === 4 ? `${competencia}-12` : competencia.slice(0, 7)

/**
 * Groups by code in the fixed order; inside a code the latest month goes first, then the latest
 * acceptance. The S-1210 of 2025-03 precedes that of 2025-02, and both precede every S-1200.
 */
const naOrdemDeExcluir = (eventos: readonly EventoDaPessoa[]) =>
  ORDEM_DAS_EXCLUSOES.flatMap(codigo =>
    aceitos(eventos, codigo).sort((a, b) => `${mesDe(b)} ${b.aceitoEm}`.localeCompare(`${mesDe(a)} ${a.aceitoEm}`)),
  )

/**
 * The first matching case wins, and outside production no company rule blocks, so a test
 * environment can run the whole flow.
 */
function travasDaEmpresa({ ambiente, convivencia, ficha }: PessoaNoGoverno): string[] {
  if (ambiente === 'desligado') return [ESOCIAL_DESLIGADO]
  if (ambiente !== 'producao') return []
  if (convivencia) return ['Esta empresa ainda manda o eSocial pelo sistema anterior: a admissão se corrige por ele.']
  return ficha.esocial?.admissaoNoGoverno
    ? ['A admissão desta pessoa foi feita pelo sistema anterior: corrija-a por ele, ou pelo portal do eSocial.']
    : []
}

function travaDosMesesFechados(excluir: readonly EventoDaPessoa[], { fechamentos, ambiente }: PessoaNoGoverno) {
  // The Set keeps one entry per period, since a month may hold both an S-1200 and an S-1210.
  const periodos = new Set(excluir.filter(({ codigo }) => DA_FOLHA.includes(codigo)).map(e => e.competencia))
  const fechados = [...periodos].filter(periodo => {
    // Compares the raw competencia, not mesDe: the closing of '2024' is separate from that of
    // '2024-12'.
    const dele = doAmbiente(fechamentos, ambiente).filter(({ competencia }) => competencia === periodo)
    // Any state other than open or reopened counts as closed.
    return !['aberta', 'reaberta'].includes(situacaoDoMesNoEsocial(dele))
  })
  const meses = fechados.sort().map(periodo => mesBr(periodo) || `13º de ${periodo}`)
  return meses.length
    ? [
        `A folha desta pessoa está em mês fechado no governo (${meses.join(', ')}): reabra antes, no Fechamento da Folha.`,
      ]
    : []
}

function travaDosAprovados(eventos: readonly EventoDaPessoa[]): string[] {
  // Locks for events in flight take precedence; the queue message appears only when there are none
  // and an unmarked event waits in the queue.
  const emVoo = travaDoQueEstaEmVoo(eventos)
  const estaNaFila = (evento: EventoDaPessoa) => evento.situacao === 'na_fila' && !estaMarcado(evento)
  return emVoo.length || !eventos.some(estaNaFila)
    ? emVoo
    : ['Há evento desta pessoa na fila para o governo: espere o retorno.']
}

/** Os eventos de um vínculo anterior, com outra matrícula, não são desta contratação. */
function destaContratacao(
  eventos: readonly EventoDaPessoa[],
  admissao: EventoDaPessoa | undefined,
  ficha: Funcionario,
) {
  // Matrículas of accepted admissions other than the current one. With no current admission, all
  // the accepted ones count as old.
  const antigas = aceitos(eventos, 'S-2200')
    .map(matriculaDoEvento)
    .filter(matricula => !admissao || matricula !== matriculaDoEvento(admissao))
  // The month limit exists only when there is an older contract; otherwise '' lets every month
  // through. With an old contract and admission on 2024-06-10, an event without matrícula from
  // 2024-05 is dropped and one from 2024-06 stays.
  const desde = (antigas.length && (admissao?.entrada?.contrato?.dtAdm ?? ficha.admissao)?.slice(0, 7)) || ''
  return eventos.filter(evento => {
    const matricula = matriculaDoEvento(evento)
    // Um pagamento não diz de que contrato é: diz o mês.
    return !antigas.includes(matricula) && (matricula !== null || mesDe(evento) >= desde)
  })
}

export function planoDoCancelamentoDaContratacao(pessoa: PessoaNoGoverno) {
  const { ficha, ambiente } = pessoa
  const todos = doAmbiente(pessoa.eventos, ambiente)
  const matricula = matriculaNoEsocial(ficha)
  // When no admission is live, an accepted S-2200 with the ficha's matrícula still identifies the
  // contract.
  const admissao = admissaoViva(todos) ?? aceitos(todos, 'S-2200').find(e => matriculaDoEvento(e) === matricula)
  const eventos = destaContratacao(todos, admissao, ficha)
  const excluir = naOrdemDeExcluir(eventos)
  // Conditions that do not apply leave false or undefined in the array, and the final filter keeps
  // only real sentences. A confirmed termination blocks only while no dismissal is in force among
  // the events.
  const impedimentos = [
    ficha.contratacaoCancelada && 'Esta contratação já foi cancelada.',
    ficha.transferenciaId &&
      'A pessoa veio por transferência: desfaça a transferência, em vez de cancelar a contratação.',
    ficha.rescisaoId &&
      !desligamentosEmVigor(eventos).length &&
      'Esta pessoa tem um desligamento confirmado: desfaça a confirmação antes, na aba Saída da ficha.',
  ].filter(texto => typeof texto === 'string' && texto) as string[]
  // Locks do not empty the lists: the caller receives what would be discarded and excluded even
  // when the plan is blocked.
  return {
    travas: [
      ...travasDaEmpresa(pessoa),
      ...impedimentos,
      ...travaDosAprovados(eventos),
      ...travaDosMesesFechados(excluir, pessoa),
    ],
    descartar: eventos.filter(evento => aindaSeDescarta(evento)),
    excluir,
    /** Nada foi aceito, e não há resposta do governo a esperar. */
    fichaCancelaJa: ambiente === 'producao' && !excluir.length,
  }
}

/**
 * The date of a change or the start of a leave; dismissals are dated separately by
 * diaDoDesligamento.
 */
const diaDoFato = ({ entrada }: EventoDaPessoa) => entrada?.dtAlteracao ?? entrada?.inicio?.dtIniAfast

function travasDaData(nova: Dia, admissao: EventoDaPessoa | undefined, eventos: readonly EventoDaPessoa[]): string[] {
  if (!admissao?.entrada?.contrato) return ['Não há admissão desta pessoa aceita neste ambiente.']
  // Must come before the comparisons below, which order days as text.
  if (!ehDiaIso(nova)) return ['A ficha está sem data de admissão.']
  if (nova === admissao.entrada.contrato.dtAdm) return ['A data da ficha é a mesma do eSocial: não há o que corrigir.']
  if (eventos.some(evento => evento.codigo === 'S-2200' && estaACaminho(evento)))
    return ['A retificação da admissão já foi pedida: espere o retorno do governo.']
  // An accepted event earlier than the new date blocks. With nova 2025-11-03, a change of
  // 2025-10-20 is reported and one of 2025-11-03 passes. Events with no date fall back to nova,
  // which is not less than itself, so they never block.
  return eventos
    .filter(evento => evento.situacao === 'aceito' && (diaDoFato(evento) || diaDoDesligamento(evento) || nova) < nova)
    .map(
      evento =>
        `O ${evento.codigo} de ${diaBr(diaDoFato(evento) ?? diaDoDesligamento(evento))} ficaria antes da admissão: retifique-o ou exclua-o primeiro, na aba Eventos.`,
    )
}

export function planoDaDataDeAdmissao(pessoa: PessoaNoGoverno) {
  const todos = doAmbiente(pessoa.eventos, pessoa.ambiente)
  const evento = admissaoViva(todos)
  const nova = pessoa.ficha.admissao ?? ''
  const eventos = destaContratacao(todos, evento, pessoa.ficha)
  const dtAdm = evento?.entrada?.contrato?.dtAdm ?? ''
  // Months from the old admission up to, but not including, the new one. Moving 2025-09-15 to
  // 2025-11-03 catches 2025-09 and 2025-10 and leaves 2025-11. Moving to an earlier date catches
  // none.
  const antesDaNova = (mes = nova) => mes < nova.slice(0, 7) && mes >= dtAdm.slice(0, 7)
  // Payroll is excluded by its own month or by a month it pays: an S-1210 of 2025-11 whose perRef
  // is 2025-10 goes too. Only perRef values in year-month form are tested.
  const daFolha = naOrdemDeExcluir(eventos).filter(
    e =>
      DA_FOLHA.includes(e.codigo) &&
      (antesDaNova(mesDe(e)) ||
        e.entrada?.pagamentos?.some(({ perRef }) => perRef?.length === 7 && antesDaNova(perRef))),
  )
  const daEmpresa = travasDaEmpresa(pessoa)
  // True while an exclusion of that event is on its way; the event stays listed, marked as already
  // requested.
  const jaPedida = ({ id }: EventoDaPessoa) => exclusoesDe(eventos, id).some(estaACaminho)
  const avisos = [
    daFolha.length > 0 &&
      'A folha excluída sai só do governo. Os pagamentos que também citam meses que ficam vão de novo por "Gerar o mês".',
    nova.slice(0, 7) < dtAdm.slice(0, 7) &&
      `Com a data mais cedo, o governo passa a cobrar a remuneração desde ${mesBr(nova.slice(0, 7))}.`,
    'Se a data muda os dias do primeiro mês, retifique a folha dele depois, no Fechamento da Folha.',
  ]
  // A company lock replaces the others, since the correction cannot be made here at all. In
  // descartar, events whose exclusion was already requested are not passed to noCaminhoDe, while
  // the admission is passed whenever it exists.
  return {
    admissao: evento ? { evento, dtAdm } : null,
    nova,
    travas: daEmpresa.length
      ? daEmpresa
      : [
          ...travasDaData(nova, evento, eventos),
          ...travaDoQueEstaEmVoo(eventos),
          ...travaDosMesesFechados(daFolha, pessoa),
        ],
    excluir: daFolha.map(e => ({ id: e.id, codigo: e.codigo, competencia: e.competencia, jaPedida: jaPedida(e) })),
    descartar: noCaminhoDe(eventos, [...daFolha.filter(e => !jaPedida(e)), ...(evento ? [evento] : [])]),
    avisos: avisos.filter(aviso => typeof aviso === 'string'),
  }
}
