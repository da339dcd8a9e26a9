/*
 * Drives the numbering, the stages and the editing of orders against one test server, entered once
 * for the whole file as Operacional. Changes mostly go through the functions of gravarOrdem, and
 * the result is read back through servidor.banco rather than from the page. The first test expects
 * an untouched 2027 counter, so it has to come before whatever else opens an order in that year.
 * The last one writes straight to the documents, to meet the server's rules without the client's
 * checks in front.
 */
import { atualizarDocumento, documentoPorCaminho, gravarDocumento, ouvir, unirNaLista } from '@nuvem/cliente/banco'
import { abrirPagina } from '@nuvem/cliente/paraTestes'
import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { expect, test, vi } from 'vitest'
import { gravarEdicao } from '@/data/gravacao/edicao'
import { docDoAmbiente } from '@/data/leituras/referencias'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { abrirOrdemNumerada, alterarOrdem, editarOrdem, moverOrdem } from './gravarOrdem'
import { lerOrdem } from './leituraDaOrdem'
import { type AceiteDaOrdem, type OrdemServico, prazoDaOrdem } from './ordemDeServico'

const { servidor, pagina: minha } = await entrarNoAmbienteDeTeste('Operacional')
const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`
const NEGADO = { code: 'permission-denied' }
const AUTOR = { uid: servidor.uids.Operacional, nome: 'Ana' }
const ler = (id: string) => servidor.banco.ler<OrdemServico>(`${RAIZ}/ordens_servico/${id}`)
/**
 * The defaults of an empty order, less the fields that opening fills in by itself: the id names
 * the document, and the number and the first fact come from the transaction.
 */
const { id: _, numero: __, historico: ___, ...EM_BRANCO } = lerOrdem({})
const nova = (campos: Partial<OrdemServico> = {}) => ({
  ...EM_BRANCO,
  titulo: 'Poda',
  abertaEm: '2027-01-04T12:00:00.000Z',
  inicioPrevisto: '2027-01-04T12:00:00.000Z',
  fimPrevisto: '2027-01-04T18:00:00.000Z',
  ...campos,
})
/**
 * em(5) is noon UTC on 5 January 2027, far enough from midnight that the three-hour shift of the
 * year test does not change the day.
 */
const em = (dia: number) => `2027-01-${String(dia).padStart(2, '0')}T12:00:00.000Z`

test('duas pessoas ao mesmo tempo recebem números seguidos, e cada ano começa do 1', async () => {
  // Both transactions want the same counter document, and which one gets it first is not fixed;
  // hence the sort before comparing.
  const [a, b] = await Promise.all([abrirOrdemNumerada(nova(), AUTOR), abrirOrdemNumerada(nova(), AUTOR)])
  expect([a.numero, b.numero].sort()).toEqual(['2027/0001', '2027/0002'])
  const abrirEm = async (abertaEm: string) => (await abrirOrdemNumerada(nova({ abertaEm }), AUTOR)).numero
  // The year turns at 03:00 UTC, midnight at UTC-3: one second earlier the order is still the
  // third of 2027.
  expect(await abrirEm('2028-01-01T02:59:59Z')).toBe('2027/0003')
  expect(await abrirEm('2028-01-01T03:00:00Z')).toBe('2028/0001')
  await expect(abrirOrdemNumerada(nova({ abertaEm: 'hoje' }), AUTOR)).rejects.toThrow('ilegível')
})

test('a semanal abre a próxima uma vez só, ainda que se reabra e se conclua de novo', async () => {
  const { id, numero } = await abrirOrdemNumerada(nova({ recorrenciaDias: 7, exigeAceite: true }), AUTOR)
  const aceite = { nome: 'Lúcia', nota: 5, em: em(5), colhidoPor: AUTOR } as AceiteDaOrdem
  await moverOrdem(id, { para: 'execucao', em: em(4) }, AUTOR)
  // With exigeAceite the order cannot go from execution straight to concluded. The refusal is
  // thrown inside the transaction, so it leaves no fact in the history counted at the end.
  await expect(moverOrdem(id, { para: 'concluida', em: em(4) }, AUTOR)).rejects.toThrow('pede o aceite')
  await moverOrdem(id, { para: 'aceite', em: em(5) }, AUTOR)
  const { proxima } = await moverOrdem(id, { para: 'concluida', em: em(5), aceite }, AUTOR)
  const concluida = (await ler(id))!
  const seguinte = (await ler(concluida.proximaOsId!))!
  // The next start is 4 + 7 = 11, counted from the planned start; counted from the conclusion on
  // the 5th it would be the 12th.
  expect(seguinte).toMatchObject({
    numero: proxima,
    situacao: 'agendada',
    inicioPrevisto: em(11),
    origem: 'recorrente',
  })
  expect(seguinte.historico).toMatchObject([{ acao: 'Ordem aberta', texto: `Recorrente de ${numero}` }])

  await moverOrdem(id, { para: 'reaberta', em: em(6), motivo: 'Faltou o canteiro' }, AUTOR)
  await moverOrdem(id, { para: 'execucao', em: em(6) }, AUTOR)
  await moverOrdem(id, { para: 'aceite', em: em(7) }, AUTOR)
  // proximaOsId survives the reopening, so no second order is opened. The eight facts are the
  // opening, three moves up to the first conclusion, the reopening and three moves more.
  expect(await moverOrdem(id, { para: 'concluida', em: em(7), aceite }, AUTOR)).toEqual({ proxima: null })
  expect((await ler(id))!.historico).toHaveLength(8)
})

test('a próxima da série nasce só com quem ainda cá está no dia dela', async () => {
  // The next order falls on the 11th: rui, gone on the 5th, drops out, while bia, whose date is
  // that very day, still goes.
  const contratos = { ana: {}, rui: { desligamentoEm: '2027-01-05' }, bia: { desligamentoEm: '2027-01-11' } }
  for (const [nome, contrato] of Object.entries(contratos))
    await servidor.banco.gravar(`${RAIZ}/funcionarios/${nome}`, { nome, status: 'Ativo', ...contrato })
  // The last member has no record among the employees, and stays: only a known departure takes
  // someone off the team.
  const equipe = [...Object.keys(contratos), 'de-outra-empresa'].map(id => ({ id, nome: id, funcao: 'Jardineiro' }))
  const conta = `${RAIZ}/usuarios/${servidor.uids.Financeiro}`
  // Starts a new series at each call, because an order that already has its next one opens no
  // other.
  const proxima = async () => {
    const responsavel = { responsavelId: servidor.uids.Financeiro, responsavelNome: 'Davi' }
    const { id } = await abrirOrdemNumerada(nova({ recorrenciaDias: 7, equipe, ...responsavel }), AUTOR)
    await moverOrdem(id, { para: 'execucao', em: em(4) }, AUTOR)
    await moverOrdem(id, { para: 'concluida', em: em(4) }, AUTOR)
    const { equipe: fica, responsavelId, responsavelNome } = (await ler((await ler(id))!.proximaOsId!))!
    return [fica.map(({ nome }) => nome), responsavelId, responsavelNome]
  }
  const ficam = ['ana', 'bia', 'de-outra-empresa']
  expect(await proxima()).toEqual([ficam, servidor.uids.Financeiro, 'Davi'])
  await servidor.banco.atualizar(conta, { ativo: false })
  // A deactivated account empties the id and the name of the person in charge together, and leaves
  // the team as it was.
  expect(await proxima()).toEqual([ficam, '', ''])
  await servidor.banco.atualizar(conta, { ativo: true })
})

test('sem sinal, a conferência e as etapas ficam no aparelho com a hora da rua, e chegam na ordem em que se fizeram', async () => {
  const checklist = [{ id: 'i', texto: 'Grama', obrigatorio: true, feito: false }]
  const [{ id }, semanal] = await Promise.all([
    abrirOrdemNumerada(nova({ checklist }), AUTOR),
    abrirOrdemNumerada(nova({ recorrenciaDias: 7 }), AUTOR),
  ])
  await moverOrdem(semanal.id, { para: 'execucao', em: em(4) }, AUTOR)
  const lidas = vi.fn()
  // The listeners bring both orders to the device before the network drops, since a move without
  // signal starts from the version kept there.
  const largar = [id, semanal.id].map(qual => ouvir(docDoAmbiente('ordens_servico', qual), lidas))
  await vi.waitFor(() => expect(lidas).toHaveBeenCalledTimes(2))
  minha.semRede()
  await vi.waitFor(() => expect(minha.nuvem.temServidor).toBe(false))

  const passos: Promise<unknown>[] = []
  // Waits for the queue to grow, not for the step to finish: with three steps it must hold 1, then
  // 2, then 3. That fixes their order, and the promises themselves are awaited once the network is
  // back.
  const dar = async (passo: Promise<unknown>) => {
    passos.push(passo)
    await vi.waitFor(() => expect(minha.nuvem.nucleo.fila.esperando).toBe(passos.length))
  }
  await dar(moverOrdem(id, { para: 'execucao', em: em(5) }, AUTOR))
  await dar(gravarEdicao('ordens_servico', id, { checklist }, { checklist: [{ ...checklist[0], feito: true }] }))
  await dar(moverOrdem(id, { para: 'concluida', em: em(6) }, AUTOR))
  // A próxima da série precisa de um número, que só o servidor dá.
  await expect(moverOrdem(semanal.id, { para: 'concluida', em: em(6) }, AUTOR)).rejects.toThrow('quando o sinal voltar')
  minha.voltarRede()
  await Promise.all(passos)
  await vi.waitFor(async () => expect((await ler(id))!.situacao).toBe('concluida'))
  // The times are those given on the device, not that of the sending. The history has three facts,
  // the opening and two moves, because the checklist edit adds none.
  expect(await ler(id)).toMatchObject({ iniciadaEm: em(5), concluidaEm: em(6), historico: [{}, {}, {}] })
  expect((await moverOrdem(semanal.id, { para: 'concluida', em: em(6) }, AUTOR)).proxima).toBeTruthy()
  for (const parar of largar) parar()
})

test('a mesma ordem não se abre duas vezes, e um algarismo a mais na repetição não a prende', async () => {
  // The second call finds the document 'uma' and returns its number without writing, so the order
  // keeps the first call's recurrence. 1e12 days is beyond what a JavaScript Date can hold (1e8
  // days either side of 1970), and concluding must still open the next one.
  const [a, b] = [
    await abrirOrdemNumerada(nova({ recorrenciaDias: 1e12 }), AUTOR, '', 'uma'),
    await abrirOrdemNumerada(nova(), AUTOR, '', 'uma'),
  ]
  expect(b).toEqual(a)
  await moverOrdem('uma', { para: 'execucao', em: em(4) }, AUTOR)
  expect((await moverOrdem('uma', { para: 'concluida', em: em(4) }, AUTOR)).proxima).toBeTruthy()
})

test('o formulário não desfaz o que um colega mudou enquanto estava aberto', async () => {
  const { id } = await abrirOrdemNumerada(
    nova({ checklist: [{ id: 'i', texto: 'A', obrigatorio: true, feito: false }] }),
    AUTOR,
  )
  const { titulo, checklist, local } = (await ler(id))!
  // Plays the colleague: the item is ticked after the form took its copy, which still says false.
  await alterarOrdem(id, atual => ({ patch: { checklist: atual.checklist.map(um => ({ ...um, feito: true })) } }))
  const fato = { em: em(4), porUid: AUTOR.uid, por: 'Ana', acao: 'Ordem editada', texto: '' }
  const aoAbrir = { titulo, checklist, local }
  // The checklist is equal in both form copies, so it does not count as an edit and the
  // colleague's tick stays; only the title differs.
  await editarOrdem(id, aoAbrir, { ...aoAbrir, titulo: 'Poda alta' }, fato)
  expect(await ler(id)).toMatchObject({ titulo: 'Poda alta', checklist: [{ feito: true }] })
  await expect(alterarOrdem('sumida', () => ({ patch: {} }))).rejects.toThrow('Esta ordem não existe mais.')
})

test('o prazo novo, escrito com a ordem parada, não se empurra pela espera de antes dele', async () => {
  const { id } = await abrirOrdemNumerada(nova({ fimPrevisto: em(12) }), AUTOR)
  await moverOrdem(id, { para: 'execucao', em: em(4) }, AUTOR)
  await moverOrdem(id, { para: 'pausada', em: em(5), motivo: 'chuva' }, AUTOR)
  const fato = { em: em(9), porUid: AUTOR.uid, por: 'Ana', acao: 'Ordem editada', texto: '' }
  await editarOrdem(id, { fimPrevisto: em(12) }, { fimPrevisto: em(14) }, fato)
  await moverOrdem(id, { para: 'execucao', em: em(10) }, AUTOR)
  // Paused on the 5th, new deadline of the 14th written on the 9th, resumed on the 10th: only the
  // day after the writing counts, 14 + 1 = 15. The whole pause would have given 14 + 5 = 19.
  expect(prazoDaOrdem((await ler(id))!, em(11)).limiteEm).toBe(em(15))
})

test('o servidor recusa o que as regras da ordem recusam', async () => {
  const { id, numero } = await abrirOrdemNumerada(nova({ exigeAceite: true }), AUTOR)
  const pagina = await abrirPagina(servidor, 'Operacional')
  const doc = (caminho: string) => documentoPorCaminho(pagina.banco, `${RAIZ}/${caminho}`)
  const ordem = doc(`ordens_servico/${id}`)
  // In turn: a number swapped along with the stage, a history wiped, a stage changed with no fact
  // beside it, and a fact signed with someone else's uid.
  const recusadas: Record<string, unknown>[] = [
    { situacao: 'execucao', numero: '2027/9999' },
    { historico: [] },
    { situacao: 'execucao' },
    {
      historico: [...(await ler(id))!.historico, { em: em(4), porUid: 'outra', por: 'Bia', acao: 'Aceita', texto: '' }],
    },
  ]
  // This refusal comes with a sentence to show the user, not with the bare code of the others, so
  // it is checked apart.
  await expect(atualizarDocumento(ordem, { situacao: 'concluida', ativa: false })).rejects.toThrow(
    'Uma ordem aberta não passa para concluída.',
  )
  for (const mudanca of recusadas) await expect(atualizarDocumento(ordem, mudanca)).rejects.toMatchObject(NEGADO)
  const historico = [{ em: em(4), porUid: '', por: '', acao: 'Ordem aberta', texto: '' }]
  await expect(gravarDocumento(doc('ordens_servico/outra'), { ...nova(), numero, historico })).rejects.toMatchObject(
    NEGADO,
  )
  // Numbers come from this counter one by one; a jump to 900 would leave a hole in the year's
  // sequence.
  await expect(gravarDocumento(doc('ordens_servico_numeros/2027'), { n: 900 })).rejects.toMatchObject(NEGADO)

  // Concluída sem abrir a próxima, a semanal não voltaria a repetir-se.
  const semanal = await abrirOrdemNumerada(nova({ recorrenciaDias: 7 }), AUTOR)
  await moverOrdem(semanal.id, { para: 'execucao', em: em(4) }, AUTOR)
  const fato = { em: em(5), porUid: AUTOR.uid, por: 'Ana', acao: 'Em execução → Concluída', texto: '' }
  const concluir = { situacao: 'concluida', ativa: false, historico: unirNaLista(fato) }
  const daSemanal = doc(`ordens_servico/${semanal.id}`)
  await expect(atualizarDocumento(daSemanal, concluir)).rejects.toMatchObject(NEGADO)
  // The same write passes once the recurrence is removed, which shows that the missing next order
  // was what held it back.
  await atualizarDocumento(daSemanal, { ...concluir, recorrenciaDias: null })

  const rh = await abrirPagina(servidor, 'RH')
  const dele = documentoPorCaminho(rh.banco, `${RAIZ}/ordens_servico/${id}`)
  await expect(atualizarDocumento(dele, { titulo: 'X' })).rejects.toMatchObject(NEGADO)
  await Promise.all([pagina, rh].map(aberta => aberta.fechar()))
})
