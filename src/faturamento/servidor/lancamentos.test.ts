/*
 * Exercises the creation and correction of invoices through `acaoDaFatura` against a test server,
 * and checks what ends up stored or which sentence refuses the request. Clients, companies,
 * postos, the contract `k` and the closed month are saved once, before the tests; each test then
 * writes the invoices it needs straight to the database, past the rules, and acts on them as the
 * Financeiro user. The tests share that database, so the order of the writes inside each one
 * matters.
 */
import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { beforeEach, expect, test } from 'vitest'
import { emitirUmaFatura } from '../emitir/emitirFaturas'
import { acaoDaFatura } from '../fatura/acaoDaFatura'
import type { CamposDaFatura } from '../fatura/correcaoDaFatura'
import { resumoDoDinheiroDaFatura } from '../fatura/dinheiroDaFatura'
import { notaDeTeste } from '../notas/paraTestes'
import { itemSobre } from '../retencoes/calcularRetencoes'
import { retencoesDosItens } from '../retencoes/contas'
import type { Fatura } from '../tipos'

const servidor = await abrirServidorDosTestes()
const { banco, uids } = servidor
const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`
const guardar = (caminho: string, dados: object) => banco.gravar(`${RAIZ}/${caminho}`, dados)
/**
 * The `!` only satisfies the type: an invoice that is not there shows up as a failure where the
 * test first uses it.
 */
const ler = async (id?: string) => (await banco.ler<Fatura>(`${RAIZ}/faturas/${id}`))!
const motivo = 'Valor digitado errado'
/**
 * Amounts are in centavos, so `1000_00` is 1.000,00. April 2025 is the first month still open,
 * given the closing saved below.
 */
const CAMPOS = { clienteId: 'c', valorCentavos: 1000_00, competencia: '2025-04', dataVencimento: '2025-05-10' }
const EMITIDA = { ...CAMPOS, status: 'Emitida', numero: '7', empresaId: 'e', dataEmissao: '2025-05-02' }
const editar = (campos: CamposDaFatura, porque = motivo) =>
  acaoDaFatura({ acao: 'editar', faturaId: 'f', campos, motivo: porque })

await guardar('clientes/c', { nome: 'Aurora' })
await guardar('clientes/d', { nome: 'Boreal' })
await guardar('postos/do-outro', { nome: 'Doca', clienteId: 'd' })
await guardar('postos/dele', { nome: 'Portaria', clienteId: 'c' })
await guardar('empresas/e', { nome: 'Atalaia' })
await guardar('empresas/irma', { nome: 'Baluarte' })
await guardar('contratos/k', {
  numero: 'CT-1',
  clienteId: 'c',
  empresaId: 'e',
  status: 'Ativo',
  vigenciaInicio: '2025-01-01',
  retencoes: { inssRetido: true, inssPct: 11 },
})
// March 2025 and earlier are closed: the tests use `2025-03` whenever they want a refusal for the
// month.
await guardar('config/faturamento', { fechamento: { fechadoAte: '2025-03' } })

// Only invoices are cleared and only the user's name and permissions are reset. Contracts, postos,
// fiscal notes and settings written by one test are still there for the following ones.
beforeEach(async () => {
  for (const { id } of await banco.buscar(`${RAIZ}/faturas`)) await banco.apagar(`${RAIZ}/faturas/${id}`)
  await banco.atualizar(`${RAIZ}/usuarios/${uids.Financeiro}`, { nome: 'Fábio', permissoes: {} })
  await entrarNoTeste(servidor, 'Financeiro')
})

test('a prevista nasce sem número, retendo pelo contrato, uma por mês aberto', async () => {
  const criar = (chave: string, campos: object = {}, adicional = false) =>
    acaoDaFatura({ acao: 'criar-prevista', chave, contratoId: 'k', adicional, campos: { ...CAMPOS, ...campos } })
  // `Paga` and the number 1 are sent on purpose: the invoice must still come out as `Prevista` and
  // without a number.
  const { faturaId } = await criar('primeira-vez', { status: 'Paga', numero: '1' })
  // Repeating the same `chave` returns the first invoice instead of failing for a second one in
  // the month, so a resent request does no harm.
  expect((await criar('primeira-vez', { status: 'Paga', numero: '1' })).faturaId).toBe(faturaId)
  const criada = await ler(faturaId)
  expect([criada.status, criada.numero, criada.empresaId]).toEqual(['Prevista', undefined, 'e'])
  // The contract retains 11% of INSS: 110,00 out of 1.000,00, which leaves 890,00.
  expect(criada.retencoes?.liquidoCentavos).toBe(890_00)
  await expect(criar('segunda-do-mes')).rejects.toThrow('já tem fatura em 04/2025')
  await expect(criar('no-mes-fechado', { competencia: '2025-03' })).rejects.toThrow('não dá para criar')
  // Sent as an extra charge, so that the refusal comes from the company and not from the month
  // already taken.
  await expect(criar('por-outra-empresa', { empresaId: 'irma' }, true)).rejects.toThrow('outra empresa do grupo')
  await expect(criar('no-posto-de-outro', { postoId: 'do-outro' }, true)).rejects.toThrow('posto deste cliente')
  // The same contract and month as the first invoice, yet accepted: an extra charge does not
  // compete for the month.
  await criar('cobranca-a-mais', { postoId: 'dele' }, true)
})

test('a quem o contrato já não é ainda se cobra num mês aberto o que lhe faltou, e só isso', async () => {
  // Em julho volta a ser dele.
  await guardar('contratos/passou', {
    ...{ clienteId: 'c', empresaId: 'e', status: 'Ativo', vigenciaInicio: '2024-01-01', valorMensalCentavos: 1000_00 },
    anteriores: [
      { campo: 'clienteId', ate: '2025-02-28', valor: 'c' },
      { campo: 'empresaId', ate: '2025-02-28', valor: 'irma' },
      { campo: 'clienteId', ate: '2025-06-30', valor: 'd' },
    ],
  })
  // In April 2025 the contract belongs to client `d` and company `e`. Client `c` held it until
  // February, under company `irma`, and holds it again from July.
  const criar = (chave: string, clienteId: string, adicional: boolean) =>
    acaoDaFatura({
      ...{ acao: 'criar-prevista', chave, contratoId: 'passou', adicional },
      campos: { ...CAMPOS, clienteId },
    })
  await expect(criar('o-mes-de-outro', 'c', false)).rejects.toThrow('Em 04/2025 este contrato é de outro cliente')
  // Having once held the contract is what opens the way to an extra charge; a client who never did
  // is refused even with `adicional`.
  await expect(criar('de-quem-nunca', 'nunca', true)).rejects.toThrow('Este contrato é de outro cliente.')
  const { faturaId } = await criar('o-que-faltou', 'c', true)
  // The extra charge cannot become the invoice of the month later, since April still belongs to
  // the other client.
  await expect(
    acaoDaFatura({ acao: 'mudar-o-que-cobra', faturaId: faturaId!, cobra: 'o-mes', motivo }),
  ).rejects.toThrow('é de outro cliente')
  await emitirUmaFatura({ tipo: 'prevista', faturaId: faturaId!, justificativa: motivo })
  // The company is `irma`, the one from the time when `c` held the contract, and not `e`, which
  // the contract has in April. Issuing the invoice keeps it.
  expect(await ler(faturaId)).toMatchObject({ clienteId: 'c', empresaId: 'irma', status: 'Emitida' })

  // Stored without contract or company: linking it has to follow the same rules as creating it,
  // and to fill in the company from the same period.
  await guardar('faturas/solta', { ...CAMPOS, status: 'Prevista' })
  const ligar = (cobra: 'o-mes' | 'a-mais') =>
    acaoDaFatura({ acao: 'ligar-ao-contrato', faturaId: 'solta', contratoId: 'passou', motivo, cobra })
  await expect(ligar('o-mes')).rejects.toThrow('Em 04/2025 este contrato é de outro cliente')
  await ligar('a-mais')
  expect(await ler('solta')).toMatchObject({ clienteId: 'c', empresaId: 'irma', contratoId: 'passou', adicional: true })
})

test('confirmado o encerramento, a fatura de um mês de depois não se liga ao contrato', async () => {
  // The contract itself still says `Ativo` and has no end date; what ends it in March is the
  // termination record saved next.
  await guardar('contratos/acabou', { numero: 'CT-9', clienteId: 'c', status: 'Ativo', vigenciaInicio: '2024-01-01' })
  await guardar('contratos_encerramentos/fim', {
    contratoId: 'acabou',
    tipo: 'concluido',
    quando: '2025-03-20T12:00:00.000Z',
  })
  await guardar('faturas/f', EMITIDA)
  await expect(
    acaoDaFatura({ acao: 'ligar-ao-contrato', faturaId: 'f', contratoId: 'acabou', motivo }),
  ).rejects.toThrow('O contrato CT-9 não vale em 04/2025')
})

test('ligada ao contrato e corrigida, a emitida refaz as retenções e conta o que mudou', async () => {
  await guardar('faturas/f', { ...EMITIDA, observacao: 'Paga mal', vencimentoPor: { regra: '5º dia útil' } })
  await acaoDaFatura({ acao: 'ligar-ao-contrato', faturaId: 'f', contratoId: 'k', motivo })
  // Linking alone does not apply the contract's retention to an invoice already issued; it comes
  // in with the correction of the amount below.
  expect((await ler('f')).retencoes).toBeUndefined()
  await editar({ ...CAMPOS, valorCentavos: 2000_00, dataVencimento: '2025-05-20', observacao: '' })
  await editar({ valorCentavos: 3000_00 })
  const fatura = await ler('f')
  // The retention follows the last amount: 11% of 3.000,00 is 330,00, and 2.670,00 remains to be
  // received.
  expect(resumoDoDinheiroDaFatura(fatura)).toMatchObject({ brutoCentavos: 3000_00, saldoCentavos: 2670_00 })
  // An empty note removes the field, and a due date typed by hand drops the rule that had set the
  // previous one.
  expect([fatura.observacao, fatura.vencimentoPor]).toEqual([undefined, undefined])
  // The array has to match in length, so the client and the month, sent again unchanged, must not
  // appear as changes. The note is listed with both sides empty: the history says that it changed
  // without repeating its text. The third correction is left out by the `slice`.
  expect(fatura.correcoes?.slice(0, 2)).toMatchObject([
    { por: 'Fábio', motivo, mudancas: [{ campo: 'Contrato', para: 'CT-1' }] },
    {
      mudancas: [
        { campo: 'Valor' },
        { campo: 'Vencimento', de: '10/05/2025', para: '20/05/2025' },
        { campo: 'Observação', de: '', para: '' },
      ],
    },
  ])
})

// Whether a fiscal note already exists decides the result when the due date moves to 2027. Without
// one, the retention drops from 93,00 to 20,00, which is 1% of 2.000,00; with one, authorised here
// or only known by its number, it stays as it was.
test.each([
  ['ainda sem nota fiscal', {}, null, 20_00],
  ['com a nota autorizada', {}, notaDeTeste({ faturaId: 'f', ambiente: 'producao', situacao: 'autorizada' }), 93_00],
  ['com a nota emitida fora', { numeroNotaFiscal: '88' }, null, 93_00],
])('a emitida que passa a vencer em 2027, %s', async (_, campos, nota, retido) => {
  // 4.65% of 2.000,00 gives the 93,00 that two of the cases expect to find untouched.
  const retencoes = retencoesDosItens(2000_00, [itemSobre('pcc', 'PIS/COFINS/CSLL (4,65%)', 2000_00, 4.65)])
  await guardar('faturas/f', { ...EMITIDA, ...campos, valorCentavos: 2000_00, retencoes })
  // The note of the previous case would otherwise survive, as the cleaning before each test covers
  // invoices only, and the third case would no longer depend on the number alone.
  await banco.apagar(`${RAIZ}/notas_fiscais/n`)
  if (nota) await banco.semGatilhos().gravar(`${RAIZ}/notas_fiscais/n`, nota)
  await editar({ dataVencimento: '2027-01-20' })
  expect((await ler('f')).retencoes?.totalRetidoCentavos).toBe(retido)
})

test('a emitida que passa a um posto de outra cidade retém o ISS de lá; no da mesma, fica como saiu', async () => {
  // Each city brings its code and its ISS rate: 5% in the first, 2% in the second.
  const cidades = { Niterói: ['3303302', 5], 'São Gonçalo': ['3304904', 2] }
  const municipios = Object.entries(cidades).map(([nome, [ibge, issPct]]) => ({ ibge, nome, uf: 'RJ', issPct }))
  await guardar('config/servicos_fiscais', { municipios })
  for (const [id, municipio] of Object.entries({ p: 'Niterói', vizinho: 'Niterói', longe: 'São Gonçalo' }))
    await guardar(`postos/${id}`, { nome: id, clienteId: 'c', contratoId: 'i', municipio, uf: 'RJ' })
  await guardar('contratos/i', {
    ...{ clienteId: 'c', empresaId: 'e', status: 'Ativo', vigenciaInicio: '2025-01-01' },
    ...{
      fiscal: { servicoId: 'vigilancia' },
      retencoes: { inssRetido: true, inssPct: 11, issRetido: true, issPct: 5 },
    },
  })
  // Saiu antes de o contrato passar a reter INSS.
  const retencoes = retencoesDosItens(1000_00, [itemSobre('iss', 'ISS retido (5%)', 1000_00, 5)])
  // The invoice holds ISS only, 50,00 on 1.000,00, although its contract now asks for 11% of INSS
  // as well.
  await guardar('faturas/f', { ...EMITIDA, contratoId: 'i', postoId: 'p', retencoes })
  await editar({ postoId: 'vizinho' })
  // Same city, so nothing is recalculated: the INSS that the contract gained later must not slip
  // in with a mere change of posto.
  expect((await ler('f')).retencoes).toEqual(retencoes)
  await banco.atualizar(`${RAIZ}/faturas/f`, { agrupamento: { id: 'g', numero: 'CB000001' } })
  // While the invoice belongs to a group, a move that would change its net amount is refused with
  // the number of the group; once the group is removed, the same move passes.
  await expect(editar({ postoId: 'longe' })).rejects.toThrow('CB000001')
  await banco.atualizar(`${RAIZ}/faturas/f`, { agrupamento: null })
  // Only the ISS is redone: 2% of 1.000,00 is 20,00, which leaves 980,00. Had the INSS come in
  // too, another 110,00 would be gone and the net would be 870,00.
  expect((await editar({ postoId: 'longe' })).texto).toMatch(/o líquido passa a .*980,00\./)
  expect((await ler('f')).retencoes?.itens).toContainEqual(expect.objectContaining({ id: 'iss', valorCentavos: 20_00 }))
})

test('a fatura não passa a outro cliente com a nota fiscal a valer em nome do primeiro', async () => {
  await guardar('faturas/f', EMITIDA)
  await banco.semGatilhos().gravar(`${RAIZ}/notas_fiscais/n`, notaDeTeste({ faturaId: 'f', ambiente: 'producao' }))
  await expect(editar({ clienteId: 'd' })).rejects.toThrow('cancele a nota antes')
  // The note blocks the change of client, not every correction: a new description passes while it
  // is in force.
  await editar({ descricao: 'Ronda' })
  await banco.apagar(`${RAIZ}/notas_fiscais/n`)
  await editar({ clienteId: 'd' })
  expect((await ler('f')).clienteId).toBe('d')
})

test('o extra ligado ao contrato não toma o lugar do mês, e quem se enganou ao dizê-lo volta atrás', async () => {
  const vale = { clienteId: 'c', empresaId: 'e', valorMensalCentavos: 61_440_00, vigenciaInicio: '2025-01-01' }
  await guardar('contratos/g', { ...vale, numero: 'CT-7', status: 'Ativo' })
  await guardar('faturas/f', { ...EMITIDA, valorCentavos: 800_00 })
  const ligar = (cobra?: 'a-mais') =>
    acaoDaFatura({ acao: 'ligar-ao-contrato', faturaId: 'f', contratoId: 'g', motivo, cobra })
  const criar = (chave: string, valorCentavos: number, resposta = {}) =>
    acaoDaFatura({
      acao: 'criar-prevista',
      chave,
      contratoId: 'g',
      campos: { ...CAMPOS, valorCentavos },
      ...resposta,
    })
  const mudar = (cobra: 'a-mais' | 'o-mes', porque = motivo) =>
    acaoDaFatura({ acao: 'mudar-o-que-cobra', faturaId: 'f', cobra, motivo: porque })
  // 800,00 against a monthly 61.440,00 leaves it open what the invoice charges, so the request has
  // to say so instead of taking the month by default.
  await expect(ligar()).rejects.toThrow(/800,00 é menos do que os .*61\.440,00 do mês: diga se é/)
  await ligar('a-mais')
  await expect(criar('outro-extra', 900_00)).rejects.toThrow('diga se é a fatura do mês ou uma cobrança a mais')
  // The full monthly amount needs no answer, and it is accepted although `f` is already linked to
  // the contract in April: an extra charge leaves the month free.
  const { faturaId } = await criar('a-do-mes', 61_440_00)
  // Turning the extra into the invoice of the month now would give April two of them, so it has to
  // wait until the other one is gone.
  await expect(mudar('o-mes')).rejects.toThrow('já tem fatura em 04/2025')
  await banco.apagar(`${RAIZ}/faturas/${faturaId}`)
  await expect(mudar('o-mes', '')).rejects.toThrow('Escreva o motivo')
  await mudar('o-mes')
  // Exactly two entries are expected, the link and this change: the attempts refused in between
  // must leave no trace in the history.
  expect(await ler('f')).toMatchObject({
    cobraOMes: true,
    correcoes: [{}, { mudancas: [{ para: 'É a fatura do mês' }] }],
  })
  expect((await ler('f')).adicional).toBeUndefined()
  // Now it is `f` that occupies April, so not even the full monthly amount gets in.
  await expect(criar('a-do-mes-de-novo', 61_440_00)).rejects.toThrow('já tem fatura em 04/2025')
  // Written straight to the database to put the invoice in a closed month, where what it charges
  // can no longer be changed.
  await banco.atualizar(`${RAIZ}/faturas/f`, { competencia: '2025-03' })
  await expect(mudar('a-mais')).rejects.toThrow('não dá para alterar')
})

// Each row gives what is added to an issued invoice, the correction attempted and part of the
// expected refusal. The first two show that the closed month counts on both sides: an invoice can
// neither leave March nor enter it. In the last one, a discount of 100,00 would exceed the new
// amount of 50,00.
test.each<[object, CamposDaFatura, string]>([
  [{ competencia: '2025-03' }, { competencia: '2025-04' }, 'não dá para alterar'],
  [{}, { competencia: '2025-03' }, 'não dá para alterar'],
  [{}, { valorCentavos: -1 }, 'Informe o valor'],
  [{}, { clienteId: 'nenhum' }, 'não existe mais'],
  [{}, { postoId: 'do-outro' }, 'Escolha um posto deste cliente'],
  [{ numeroNotaFiscal: '88' }, { clienteId: 'd' }, 'A nota nº 88'],
  [{}, { empresaId: 'outra' }, 'sequência da empresa'],
  [{ recebimentos: [{ em: '2025-05-03', valorCentavos: 1 }] }, { valorCentavos: 1 }, 'já tem baixa'],
  [{ agrupamento: { id: 'g', numero: 'CB000001' } }, { dataVencimento: '2025-06-01' }, 'CB000001'],
  [{ medicaoId: 'm' }, { valorCentavos: 1 }, 'medição fechada'],
  [{ contratoId: 'k' }, { clienteId: 'd' }, 'o cliente é o dele'],
  [{ descontoCentavos: 100_00 }, { valorCentavos: 50_00 }, 'cobrem a fatura inteira'],
])('a fatura com %j não aceita %j', async (como, campos, frase) => {
  await guardar('faturas/f', { ...EMITIDA, ...como })
  await expect(editar(campos)).rejects.toThrow(frase)
})

test('a correção pede motivo, e não leva a fatura para fora do alcance de quem corrige', async () => {
  await guardar('faturas/f', EMITIDA)
  await expect(editar({ descricao: 'Ronda' }, '')).rejects.toThrow('Escreva o motivo')
  // The invoice's current client stays within reach, so the refusal further down can only come
  // from the client it would move to.
  await banco.atualizar(`${RAIZ}/usuarios/${uids.Financeiro}`, { permissoes: { clientesPermitidos: ['c'] } })
  await entrarNoTeste(servidor, 'Financeiro')
  await expect(editar({ clienteId: 'd' })).rejects.toMatchObject({ code: 'permission-denied' })
})
