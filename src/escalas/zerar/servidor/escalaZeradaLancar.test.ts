/*
 * Runs the real function against a test server and checks what ends up stored, not just the
 * answer. The server and its database are opened once and shared, so each test uses its own
 * person, and signs in with a role before launching. `admitir` prepares the person, `lancar` sends
 * an action, and `dela` reads back what a collection holds for that person.
 */
import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { expect, test } from 'vitest'
import { levarAcompanhamentosDeCancelados } from '@/afastamentos/inss/servidor/acompanhamentoQueSegue'
import type { PedidoDeConfirmacao } from '@/data/ui/janelas/perguntas'
import { datasDoPeriodo } from '@/escalas/jornada/ausenciasPorDia'
import { ligarAmbiente } from '@/sessao/ambiente'
import type { EscalaZerada, Lotacao, MovimentoDoPosto } from '../../tipos'
import { type AcaoDaEscalaZerada, lancarEscalaZerada } from '../lancarEscalaZerada'

const servidor = await abrirServidorDosTestes()
const { banco } = servidor
const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`
ligarAmbiente(AMBIENTE_DE_TESTE)

/**
 * Set-up data goes in without firing triggers, so what they produce later comes from the action
 * under test.
 */
const gravar = (caminho: string, dados: object) => banco.semGatilhos().gravar(`${RAIZ}/${caminho}`, dados)
const dela = <T>(colecao: string, id: string) =>
  banco.buscar<T>(`${RAIZ}/${colecao}`, { filtros: [['funcionarioId', '==', id]] })
const periodosNasLotacoes = async (id: string) => (await dela<Lotacao>('escalas', id)).map(l => l.escalaZerada)

/**
 * Two lotações per person, `-a` and `-b`, so that each test shows whether a change reaches all of
 * them.
 */
async function admitir(id: string, empresaId = 'norte', ficha = {}) {
  await gravar(`funcionarios/${id}`, { nome: id, status: 'Ativo', empresaId, ...ficha })
  for (const postoId of ['a', 'b'])
    await gravar(`escalas/${id}-${postoId}`, { funcionarioId: id, postoId, status: 'Ativo' })
}
/**
 * The question callback rejects, so a test that doesn't expect to be asked fails if a question
 * comes up.
 */
const lancar = (acao: AcaoDaEscalaZerada) => lancarEscalaZerada(acao, () => Promise.reject(new Error('perguntou')))
/**
 * Without `fim` the span stays open. The stored id joins batch and person: `l1` and `ana` give
 * `l1_ana`.
 */
const zerar = (id: string, pedido: object = {}, loteId = 'l1'): AcaoDaEscalaZerada => ({
  acao: 'zerar',
  loteId,
  funcionarioIds: [id],
  pedido: { inicio: '2025-06-10', motivo: 'inss-doenca', ...pedido },
})

test('zera todas as lotações e tira os turnos; repetido, só termina de tirá-los', async () => {
  await entrarNoTeste(servidor, 'RH')
  await admitir('ana')
  // Days 9 and 21 fall just outside the span of 10 to 20. Inside it, 10 and 20 are plain and get
  // collected, while 11 (avulso) and 12 (manual presence) stay, hence 2 and 2.
  const turnos = { 9: {}, 10: {}, 11: { origem: 'avulso' }, 12: { presencaManual: 'x' }, 20: {}, 21: {} }
  const publicar = (dia: string, dados: object) =>
    gravar(`turnos/ana${dia}`, { funcionarioId: 'ana', data: `2025-06-${dia.padStart(2, '0')}`, ...dados })
  for (const [dia, dados] of Object.entries(turnos)) await publicar(dia, dados)

  const pedido = zerar('ana', { fim: '2025-06-20' })
  expect(await lancar(pedido)).toEqual({ entraram: 1, pulados: [], turnos: { recolhidos: 2, avulsosQueFicaram: 2 } })
  // Published after the span was stored: the repeated request enters nobody but still collects
  // this one.
  await publicar('15', {})
  expect(await lancar(pedido)).toMatchObject({
    entraram: 0,
    pulados: [{ motivo: 'ja-zerada' }],
    turnos: { recolhidos: 1 },
  })

  // Sorted as text, so `ana9` comes last.
  expect((await dela('turnos', 'ana')).map(({ id }) => id).sort()).toEqual(['ana11', 'ana12', 'ana21', 'ana9'])
  expect(await periodosNasLotacoes('ana')).toMatchObject([[{ id: 'l1_ana' }], [{ id: 'l1_ana' }]])
  expect(await dela('escalas_zeradas', 'ana')).toMatchObject([{ fimBusca: '2025-06-20', trilha: [{ acao: 'zerar' }] }])
  const livro = await dela<MovimentoDoPosto>('postos_movimentos', 'ana')
  // One movement for each of the two lotações.
  expect(livro.filter(({ tipo }) => tipo === 'afastamento')).toHaveLength(2)
  // Serialised whole, so the motive would be caught at any depth of the ledger or the log.
  expect(JSON.stringify([livro, await banco.buscar(`${RAIZ}/logs`)])).not.toContain('inss')
})

test('a volta, o salário e o cancelamento chegam também à lotação encerrada; o porquê fica só na trilha', async () => {
  await entrarNoTeste(servidor, 'Financeiro')
  await admitir('bia')
  await lancar(zerar('bia', { motivo: 'rescisao', salario: 'pago' }))
  // Closed after the first span was written: it must still follow that span's changes, yet not
  // receive the second one.
  await banco.atualizar(`${RAIZ}/escalas/bia-b`, { status: 'Inativo' })
  const periodoId = 'l1_bia'
  await expect(lancar({ acao: 'encerrar', periodoId, fim: '2025-06-09' })).rejects.toThrow('DEPOIS do primeiro dia')
  await lancar({ acao: 'encerrar', periodoId, fim: '2025-06-30' })
  await lancar(zerar('bia', { inicio: '2025-07-01' }, 'l2'))
  // The second span starts on 01/07, so ending the first on that same day would overlap by one
  // day.
  await expect(lancar({ acao: 'encerrar', periodoId, fim: '2025-07-01' })).rejects.toThrow('Já existe escala zerada')
  await lancar({ acao: 'decidirSalario', periodoId, salario: 'nao-pago' })
  // `l2` has the default INSS motive, where the salary isn't open to decision; `rescisao` above
  // is.
  await expect(lancar({ acao: 'decidirSalario', periodoId: 'l2_bia', salario: 'pago' })).rejects.toThrow('é a lei')
  await lancar({ acao: 'cancelar', periodoId, motivo: 'pessoa errada' })
  await expect(lancar({ acao: 'encerrar', periodoId, fim: '2025-06-15' })).rejects.toThrow('já foi cancelado')

  const mudado = { fim: '2025-06-30', salario: 'nao-pago', canceladoEm: expect.any(String) }
  const nasLotacoes = await periodosNasLotacoes('bia')
  // The active lotação holds both spans, the closed one only the first, with the same three
  // changes in each.
  expect(nasLotacoes).toMatchObject([[mudado, { id: 'l2_bia' }], [mudado]])
  expect(JSON.stringify(nasLotacoes)).not.toContain('pessoa errada')
  expect(await banco.ler(`${RAIZ}/escalas_zeradas/${periodoId}`)).toMatchObject({
    ...mudado,
    fimBusca: '2025-06-30',
    trilha: [{}, { acao: 'encerrar' }, { acao: 'decidirSalario' }, { acao: 'cancelar', motivo: 'pessoa errada' }],
  })
})

test('o afastamento lançado de novo, para lhe corrigir o começo, fica com o acompanhamento do INSS', async () => {
  await entrarNoTeste(servidor, 'RH')
  await admitir('edu')
  await lancar(zerar('edu'))
  const inss = { especie: 'B91', situacao: 'cessado', altaEm: '2025-09-30' }
  await lancar({ acao: 'inss', periodoId: 'l1_edu', inss })
  // The cancellation has to come first: two spans in force over the same days would be refused.
  await lancar({ acao: 'cancelar', periodoId: 'l1_edu', motivo: 'começou no dia 11' })
  await lancar(zerar('edu', { inicio: '2025-06-11' }, 'l2'))
  // The record left the cancelled span and is found under the new one, with its content unchanged.
  expect(await dela('afastamentos_inss', 'edu')).toMatchObject([{ id: 'l2_edu', inss }])

  // O de uma versão anterior ficou no cancelado, e segue uma vez só.
  await banco.apagar(`${RAIZ}/afastamentos_inss/l2_edu`)
  await gravar('afastamentos_inss/l1_edu', { funcionarioId: 'edu', inss })
  await levarAcompanhamentosDeCancelados(banco.semGatilhos())
  expect(await dela('afastamentos_inss', 'edu')).toMatchObject([{ id: 'l2_edu', inss }])
})

test('folha fechada da empresa da pessoa: pergunta antes, e a confirmação fica na trilha', async () => {
  await entrarNoTeste(servidor, 'RH')
  // O mês é da empresa que então o pagava.
  await admitir('caio', 'oeste', { empresasAnteriores: [{ empresaId: 'leste', ate: '2024-12' }] })
  await gravar('folhas_fechadas/2024-03_leste', { competencia: '2024-03', empresaId: 'leste' })
  await gravar('folhas_fechadas/2024-04', { competencia: '2024-04' })
  await gravar('folhas_fechadas/2024-05_sul', { competencia: '2024-05', empresaId: 'sul' })
  await gravar('folhas_fechadas/2024-06', { competencia: '2024-06', reabertaEm: '2024-07-02' })
  const perguntas: string[] = []
  // `push` returns the new length, which is above zero, so the expression notes the title and then
  // yields the chosen answer.
  const responder = (sim: boolean) => async (pergunta: PedidoDeConfirmacao) => !!perguntas.push(pergunta.titulo) && sim

  const pedido = zerar('caio', { inicio: '2024-03-20' })
  // A "no" gives null rather than an error, and nothing is stored.
  expect(await lancarEscalaZerada(pedido, responder(false))).toBeNull()
  expect(await dela('escalas_zeradas', 'caio')).toEqual([])
  await lancarEscalaZerada(pedido, responder(true))
  // Só contam os dias que a volta muda.
  await lancar({ acao: 'encerrar', periodoId: 'l1_caio', fim: '2024-04-30' })
  // The end moves from 30/04 back to 31/03, so the days at stake are 01/04 to 30/04 and March
  // isn't among them.
  await lancarEscalaZerada({ acao: 'encerrar', periodoId: 'l1_caio', fim: '2024-03-31' }, responder(true))

  const ambas = 'As folhas de 03/2024, 04/2024 já estão fechadas'
  expect(perguntas).toEqual([ambas, ambas, 'A folha de 04/2024 já está fechada'])
  const [guardado] = await dela<EscalaZerada>('escalas_zeradas', 'caio')
  // The middle step has no such key, because `passo` leaves it out when the list is empty.
  expect(guardado?.trilha.map(p => p.competenciasFechadas)).toEqual([['2024-03', '2024-04'], undefined, ['2024-04']])
})

test('o Operacional não zera, e o RH de uma empresa não mexe na gente de outra', async () => {
  await admitir('davi', 'sul')
  const recusada = { code: 'permission-denied' }
  await entrarNoTeste(servidor, 'Operacional')
  await expect(lancar(zerar('davi'))).rejects.toMatchObject(recusada)
  await entrarNoTeste(servidor, 'RH')
  // Goes through while RH has no company limit, which shows that the two refusals below come from
  // the limit and not from the role.
  await lancar(zerar('davi'))
  // Nothing here undoes this limit; the person in the next test belongs to `norte`, the company
  // still allowed.
  await banco.mesclar(`${RAIZ}/usuarios/${servidor.uids.RH}`, { permissoes: { empresasPermitidas: ['norte'] } })
  await expect(lancar(zerar('davi', {}, 'l2'))).rejects.toMatchObject(recusada)
  await expect(lancar({ acao: 'cancelar', periodoId: 'l1_davi', motivo: 'x' })).rejects.toMatchObject(recusada)
})

test('quem volta antes do fim do atestado: os dias da volta em diante saem dele, se o RH o quer', async () => {
  await entrarNoTeste(servidor, 'RH')
  await admitir('fabio')
  // Each occurrence has a twin with the same id in `ocorrencias_detalhe`, and a cut has to reach
  // both.
  const dia = async (id: string, data: string, grupoId: string, fato = {}) => {
    const comum = { funcionarioId: 'fabio', grupoId, data, status: 'Atestado' }
    await gravar(`ocorrencias/${id}`, { ...comum, ...fato })
    await gravar(`ocorrencias_detalhe/${id}`, { ...comum, motivo: 'atestado', comprovanteUrl: 'a' })
  }
  // O atestado vai a 30/06, o INSS ficou até 25/06, e em julho houve outra doença.
  for (const data of datasDoPeriodo('2025-05-26', '2025-06-30')) await dia(data, data, 'longo')
  // One document covering many days through `dataFim`, unlike the certificate above, which has a
  // document per day.
  await dia('num-so', '2025-06-02', 'num-so', { dataFim: '2025-06-28' })
  await dia('outro', '2025-07-07', 'outro')
  await lancar(zerar('fabio', { fim: '2025-06-25' }))
  const volta: AcaoDaEscalaZerada = { acao: 'encerrar', periodoId: 'l1_fabio', fim: '2025-06-19' }
  const diasDe = async (colecao: string) => (await dela<{ data: string }>(colecao, 'fabio')).map(({ data }) => data)

  await lancar(volta)
  // Ending the span alone leaves the certificate whole: 36 daily documents from 26/05 to 30/06,
  // plus `num-so` and `outro`.
  expect(await diasDe('ocorrencias')).toHaveLength(38)
  await gravar('folhas_fechadas/2025-06', { competencia: '2025-06' })
  const perguntas: unknown[] = []
  await lancarEscalaZerada({ ...volta, encurtarAtestado: true }, async pergunta => !!perguntas.push(pergunta))
  expect(perguntas).toHaveLength(1)
  // The daily documents stop on 19/06. `num-so` stays because it starts before the return, and
  // `outro` because it is another illness.
  const ficam = [...datasDoPeriodo('2025-05-26', '2025-06-19'), '2025-06-02', '2025-07-07'].sort()
  expect((await diasDe('ocorrencias')).sort()).toEqual(ficam)
  expect((await diasDe('ocorrencias_detalhe')).sort()).toEqual(ficam)
  // Shortened instead of deleted: its end moves from 28/06 to the last day away.
  expect(await banco.ler(`${RAIZ}/ocorrencias/num-so`)).toMatchObject({ dataFim: '2025-06-19' })

  await entrarNoTeste(servidor, 'Financeiro')
  // Financeiro may end a span, as an earlier test shows, but not cut a certificate.
  await expect(lancar({ ...volta, encurtarAtestado: true })).rejects.toMatchObject({ code: 'permission-denied' })
})
