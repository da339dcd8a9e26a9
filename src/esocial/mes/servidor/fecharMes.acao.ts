/*
 * Closes a payroll month at the government by sending S-1299, the event that seals it. The action
 * opens the period, requires its payroll to be closed, and runs the same check on this
 * establishment and on the others of the CNPJ that send from here. Each check returns what still
 * blocks the month plus flags for what was declared. One blocking gap anywhere raises a refusal
 * before anything is sent; otherwise the flags are merged into a single event. Matters that only
 * deserve attention travel back with the result.
 */
import { setImmediate as darAVez } from 'node:timers/promises'
import { idsDoEmpregador } from '@/cadastro/empresas/mesmoEmpregador'
import { doCatalogo } from '@/cadastro/esocial/catalogoDeEventos'
import { ColetorDePendencias, type PendenciaDoEvento, RecusaDoEsocial } from '@/cadastro/esocial/pendencia'
import { acaoDoEsocial } from '@/cadastro/esocial/servidor/acao'
import { estaEmAberto } from '@/cadastro/esocial/situacoes'
import type { Empresa } from '@/cadastro/tipos'
import { mesmaEntrada } from '../../eventos/servidor/rascunhos'
import type { EventoEsocial } from '../../tipos'
import { contarEnviosPorPessoa, melhorEventoPorPessoa } from '../coberturaDoS1200'
import { NO_FECHAMENTO } from '../demonstrativos'
import { type EntradaDoFechamento, percentuaisDevidos } from '../montarPeriodicos'
import { type DadosDoPeriodo, folhaEstaFechada, nomeDoPeriodo } from '../periodo'
import { planoDoPeriodo, semRepetir } from '../planoDoPeriodo'
import { ficaComOContador, impede, type Proposta } from '../proposta'
import { outrosEstabelecimentos, temEmpregados } from './estabelecimentos'
import { lerPeriodo, type Periodo } from './lerPeriodo'
import { abrirPeriodo, EM_ABERTO, lerPeriodoFechado, mandarAoGoverno, pedidoDoPeriodo } from './pedidoDoPeriodo'
import { avisoDeQuemTrabalhouPorDiaria } from './quemTrabalhouPorDiaria'

/**
 * Caps what the refusal shows, not what it weighs: 350 distinct gaps refuse the month just as one
 * does, and the first 200 are listed.
 */
const PENDENCIAS_NA_RESPOSTA = 200

/** A folha por acertar segura o mês também de quem fica com o contador: é dela que ele o declara. */
const ehDaFolha = ({ chave }: PendenciaDoEvento) => chave.startsWith('folha.')

/**
 * Many events become one warning, so the answer stays short: with 7 proposals it says 7, names the
 * first five and adds "…". With none it returns an empty list, not a warning about zero events.
 */
function avisoDoContador(propostas: readonly Proposta[]): PendenciaDoEvento[] {
  const quais = propostas.map(({ codigo, rotulo }) => `${codigo} de ${rotulo}`)
  const [ate5, resto] = [quais.slice(0, 5).join(', '), quais.length > 5 ? '…' : '']
  const aviso: PendenciaDoEvento = {
    chave: 'mes.com_o_contador',
    gravidade: 'atencao',
    onde: NO_FECHAMENTO,
    oQueFalta: `${quais.length} evento(s) do período ficam com o contador (${ate5}${resto}): se ainda não foram por outro sistema, reabra o período.`,
  }
  return quais.length ? [aviso] : []
}

/** O que o governo tem de cada pessoa precisa ser o que a folha fechada diz agora. */
function faltasDe(
  propostas: readonly Proposta[],
  eventos: readonly EventoEsocial[],
  codigo: string,
): PendenciaDoEvento[] {
  // People left to the accountant drop out of devidas, so no submission is demanded for them, yet
  // they stay in propostas for the checks further down.
  const [eventoDe, devidas] = [
    melhorEventoPorPessoa(eventos, codigo),
    propostas.filter(proposta => !ficaComOContador(proposta)),
  ]
  const coletor = new ColetorDePendencias()
  for (const { referencia, rotulo, entrada } of devidas) {
    const evento = eventoDe.get(referencia.funcionarioId)
    // Only an accepted event can be out of date here. A person with no event, or with one in
    // another situation, adds nothing in this loop.
    if (evento?.situacao === 'aceito' && !mesmaEntrada(evento.entrada, entrada))
      coletor.impede(
        `${codigo}.desatualizado`,
        `${rotulo}: a folha mudou depois do ${codigo} aceito — gere de novo e aprove a retificação.`,
        NO_FECHAMENTO,
      )
  }
  // Built from all the proposals, the accountant's included: an accepted event of someone who has
  // since passed to the accountant must not be reported as left over.
  const previstos = new Set(propostas.map(({ referencia }) => referencia.funcionarioId))
  for (const [funcionarioId, { id, rotulo, situacao }] of eventoDe)
    if (situacao === 'aceito' && !previstos.has(funcionarioId))
      coletor.impede(`${codigo}.sobrando`, `${rotulo}: o governo tem um ${codigo} que a folha já não tem — exclua-o.`, {
        tela: 'esocial',
        id,
      })
  // From the accountant's proposals only the payroll pendencies survive, because an unsettled
  // payroll also spoils what is declared elsewhere. For the others every pendency is kept,
  // warnings too; conferirEnvios later drops those that do not block.
  const pessoas = devidas.map(({ referencia: { funcionarioId }, rotulo }) => ({ funcionarioId, nome: rotulo }))
  return [
    ...propostas.flatMap(proposta =>
      ficaComOContador(proposta) ? proposta.pendencias.filter(ehDaFolha) : proposta.pendencias,
    ),
    ...contarEnviosPorPessoa(pessoas, eventoDe, codigo).pend,
    ...coletor.lista,
  ]
}

/** O que um estabelecimento tem por mandar antes do fechamento, e o que ele declara no período. */
async function conferirEnvios(dados: DadosDoPeriodo) {
  const { perApur, empresa } = dados
  // Um período de milhares de pessoas não se confere de um fôlego: entre as partes, a vez é dos outros.
  await darAVez()
  const { remuneracoes, pagamentos, avisos } = planoDoPeriodo(dados)
  await darAVez()
  // The plan above received the full event list; from here on only events of this very month
  // count.
  const eventos = dados.eventos.filter(({ competencia }) => competencia === perApur)
  const aceitos = (codigo: string) => eventos.filter(e => e.codigo === codigo && e.situacao === 'aceito')

  const coletor = new ColetorDePendencias()
  // Também o que se mandou excluir: o governo fecharia o mês com ele, e depois já não o deixava sair.
  const mudaAGuia = ({ codigo, referencia }: EventoEsocial) =>
    [codigo, referencia?.codigoExcluido ?? ''].some(um => doCatalogo(um)?.familia === 'folha' || um === 'S-2299')
  // Both conditions are needed: an open event that does not touch the guide must not delay the
  // closing.
  const abertos = eventos.filter(evento => estaEmAberto(evento) && mudaAGuia(evento)).length
  if (abertos)
    coletor.impede('mes.eventos_em_aberto', `${abertos} evento(s) do período ainda sem o aceite do governo.`, {
      tela: 'esocial',
      campo: 'acao',
    })
  // S-1280 is demanded only from a company that owes percentages; for the others its absence is
  // normal.
  if (percentuaisDevidos(empresa).length && !aceitos('S-1280').length)
    coletor.impede('S-1280.nao_aceito', 'Falta o S-1280 (informações complementares) do período.', NO_FECHAMENTO)
  const dasRemuneracoes = faltasDe(remuneracoes, eventos, 'S-1200')
  await darAVez()
  const dosPagamentos = faltasDe(pagamentos, eventos, 'S-1210')
  // After the filter, faltas holds blocking items only, so the callers can read a non-empty list
  // as a refusal. The flags also count what stays with the accountant: if the only remuneration is
  // declared there, no S-1200 is accepted here and evtRemun is still true. An accepted S-2299 that
  // carries a payment counts as remuneration as well.
  return {
    faltas: [...coletor.lista, ...avisos, ...dasRemuneracoes, ...dosPagamentos].filter(impede),
    comOContador: [...remuneracoes, ...pagamentos].filter(ficaComOContador),
    evtRemun:
      aceitos('S-1200').length > 0 ||
      aceitos('S-2299').some(rescisao => rescisao.entrada?.pagamento) ||
      remuneracoes.some(ficaComOContador),
    evtPgtos: aceitos('S-1210').length > 0 || pagamentos.some(ficaComOContador),
    evtInfoComplPer: aceitos('S-1280').length > 0,
    transDCTFWeb: empresa.esocial?.classTrib === '04',
  }
}

type Envios = Awaited<ReturnType<typeof conferirEnvios>>

/** O governo só aceita um fechamento do CNPJ: o que os outros estabelecimentos não mandaram ficaria fora da guia. */
async function conferirOsOutros(periodo: Periodo) {
  const mes = nomeDoPeriodo(periodo.perApur)
  // Holds only establishments that send from here; one that does not can leave a warning but
  // contributes no flags.
  const todos: Envios[] = []
  const avisos = new ColetorDePendencias()
  for (const outro of await outrosEstabelecimentos(periodo)) {
    const chave = `mes.outro_estabelecimento.${outro.empresa.id}`
    const qual = `${outro.empresa.nome}, do mesmo CNPJ,`
    // What goes out through another system cannot be checked from here, so it never blocks.
    // Without employees there is not even a warning.
    if (!outro.mandaDaqui) {
      if (await temEmpregados(outro))
        avisos.atencao(
          chave,
          `${qual} tem empregados e não manda ${mes} por aqui, e o fechamento é também o dela: se ainda não mandou tudo por outro sistema, reabra o período.`,
          NO_FECHAMENTO,
        )
      continue
    }
    const dados = await lerPeriodo(outro)
    const envios = await conferirEnvios(dados)
    // Blocking gaps or reopened people are enough. An open payroll holds the month only if there
    // are employees, so an empty branch does not stop the closing. The employee lookup comes last
    // and runs only when it can decide the answer.
    const porMandar =
      envios.faltas.length || dados.reabertos.length || (!folhaEstaFechada(dados) && (await temEmpregados(outro)))
    const coletor = new ColetorDePendencias()
    if (porMandar)
      coletor.impede(
        chave,
        `${qual} ainda não mandou ${mes}: o fechamento é um só para todos os estabelecimentos.`,
        NO_FECHAMENTO,
      )
    // An establishment's own gaps shrink to one line at most, 40 becoming 1, while its flags and
    // accountant list pass through intact.
    todos.push({ ...envios, faltas: coletor.lista })
  }
  return { todos, avisos: avisos.lista }
}

export default acaoDoEsocial({
  entrada: pedidoDoPeriodo,
  async executar(pedido, contexto) {
    const periodo = await abrirPeriodo(contexto, pedido, 'S-1299', EM_ABERTO)
    const dados = await lerPeriodoFechado(periodo)
    const { perApur } = dados
    // Tested before the other establishments are visited, since each of those may cost a full
    // period read.
    if (!folhaEstaFechada(dados)) throw new RecusaDoEsocial(`Feche primeiro a folha de ${nomeDoPeriodo(perApur)}.`)
    const outros = await conferirOsOutros(periodo)
    const todos = [await conferirEnvios(dados), ...outros.todos]
    const faltas = todos.flatMap(envios => envios.faltas)
    if (faltas.length)
      throw new RecusaDoEsocial(
        `Ainda não dá para fechar ${nomeDoPeriodo(perApur)}.`,
        semRepetir(faltas).slice(0, PENDENCIAS_NA_RESPOSTA),
      )

    // One establishment is enough to turn a flag on: if only a branch has accepted S-1210 events,
    // evtPgtos is true for the whole CNPJ.
    const algum = (declara: Exclude<keyof Envios, 'faltas' | 'comOContador'>) => todos.some(envios => envios[declara])
    const entrada: EntradaDoFechamento = {
      perApur,
      evtRemun: algum('evtRemun'),
      evtPgtos: algum('evtPgtos'),
      evtInfoComplPer: algum('evtInfoComplPer'),
      transDCTFWeb: algum('transDCTFWeb'),
    }
    // The closing covers the whole CNPJ, so the day-labour warning below counts people across all
    // its companies, not just the one in the request.
    const doCnpj = idsDoEmpregador(
      await contexto.banco.buscar<Empresa>(`orgs/${periodo.orgId}/empresas`),
      periodo.empresa.id,
    )
    // Gathered before the send on purpose: if one of these reads fails, the closing has not gone
    // out yet.
    const pendencias = [
      ...outros.avisos,
      ...avisoDoContador(todos.flatMap(envios => envios.comOContador)),
      ...(await avisoDeQuemTrabalhouPorDiaria(periodo, doCnpj)),
    ]
    return { ...(await mandarAoGoverno(contexto, periodo, 'S-1299', entrada)), pendencias }
  },
})
