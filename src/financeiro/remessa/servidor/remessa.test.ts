/*
 * Exercises the sending of bills to the bank from end to end against a test server: generating a
 * file, taking a bill out, downloading the file again and resubmitting a refused bill. One bill,
 * d, is written anew before each test and is what most checks read back. The supplier, companies
 * and settings are stored once and shared, so a test that changes the supplier's Pix key puts it
 * back before it ends. Changes made through trocarChave leave an entry in the trail, on which the
 * key checks depend.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { outroInstante } from '@nuvem/servidor/paraTestes'
import { beforeEach, expect, test } from 'vitest'
import { hoje } from '@/data/calendario/fuso'
import { addItem, updateItem } from '@/data/gravacao/itens'
import type { Despesa } from '@/data/lancamentos/despesa'
import { lerOrgIdAtual } from '@/sessao/ambiente'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { despesaAcao } from '../../pagar/chamadas'
import { lerChavesTrocadas } from '../chavesTrocadas'
import { chaveDaContaQuePaga } from '../contaQuePaga'
import { gerarRemessaDeDespesas, segundaViaDaRemessa } from '../gerarRemessa'

const { servidor } = await entrarNoAmbienteDeTeste('Financeiro')
const RAIZ = `orgs/${lerOrgIdAtual()}`
const guardar = (caminho: string, dados: object) => servidor.banco.mesclar(`${RAIZ}/${caminho}`, dados)
const ler = async () => (await servidor.banco.ler<Despesa>(`${RAIZ}/despesas/d`))!

const CONTA = { nomeEmpresa: 'B', cnpj: '11.222.333/0001-81', bancoCodigo: '341', agencia: '1', conta: '2' }
/**
 * The same account under another bank code and still without a convenio, which makes a request
 * with it fail in the table below.
 */
const SEM_CONVENIO = { ...CONTA, bancoCodigo: '033' }
await guardar('config/remessa', { contas: [CONTA, SEM_CONVENIO] })
// The paying account has the CNPJ of company b, so with this setting a bill of company a cannot be
// paid from it.
await guardar('config/dp', { transferenciaEntreEmpresas: 'bloquear' })
await guardar('empresas/b', { nome: 'B', cnpj: '11222333000181' })
await guardar('fornecedores/f', { nome: 'Sol', chavePix: 'pix@sol.example' })
beforeEach(() =>
  servidor.banco.gravar(`${RAIZ}/despesas/d`, {
    status: 'Pendente',
    valorCentavos: 900_00,
    fornecedorId: 'f',
    empresaId: 'b',
  }),
)

/**
 * Goes through updateItem, as a person's edit does, so the change is recorded with its author. The
 * wait gives it an instant of its own, because the checks compare instants to tell what came
 * before from what came after.
 */
async function trocarChave(chavePix: string) {
  await outroInstante()
  await updateItem('fornecedores', 'f', { chavePix })
}
/**
 * The id is repeated on purpose: the total seen is 900_00, one bill's worth, so the repeat must
 * not count as a second payment.
 */
const gerar = (pedido?: object) =>
  gerarRemessaDeDespesas({
    ids: ['d', 'd'],
    contaQuePaga: chaveDaContaQuePaga(CONTA),
    dataPagamento: hoje(),
    totalVistoCentavos: 900_00,
    ...pedido,
  })

// Each row gives what to merge into the bill, what to override in the request, and a piece of the
// expected refusal. In the first, the person saw 90_00 while the bill is worth 900_00.
test.each([
  [{}, { totalVistoCentavos: 90_00 }, 'As contas mudaram'],
  [{}, { dataPagamento: '2020-01-02' }, 'já passou'],
  [{}, { contaQuePaga: 'outra' }, 'Escolha a conta'],
  [{}, { contaQuePaga: chaveDaContaQuePaga(SEM_CONVENIO) }, 'CONVÊNIO'],
  [{ empresaId: 'a' }, {}, 'este ambiente bloqueia'],
])('a conta %j, pedida com %j, não vai ao banco', async (guardada, pedido, frase) => {
  await guardar('despesas/d', guardada)
  await expect(gerar(pedido)).rejects.toThrow(frase)
  // A refusal must also leave the bill unmarked, or it would look as if it had gone to the bank.
  expect((await ler()).remessa).toBeUndefined()
})

test('a conta guarda a chave com que foi ao banco, ainda que a do fornecedor mude depois', async () => {
  await gerar()
  await guardar('fornecedores/f', { chavePix: 'outra@sol.example' })
  expect((await ler()).remessa).toMatchObject({ chavePix: 'pix@sol.example' })
  // beforeEach rewrites only the bill, so the next tests would otherwise start from the other key.
  await guardar('fornecedores/f', { chavePix: 'pix@sol.example' })
})

test('a chave que muda depois da aprovação só vai ao banco conferida por quem gera o arquivo', async () => {
  await guardar('despesas/d', { aprovadoPor: 'Ana', aprovadoEm: hoje() })
  await trocarChave('golpe@outro.example')
  await expect(gerar()).rejects.toThrow('A chave Pix de Sol mudou')
  const [trocada, outra] = await lerChavesTrocadas({ ids: ['d'] })
  // One bill of one supplier gives one change to confirm, so a second entry would be a duplicate.
  expect(outra).toBeUndefined()
  expect(trocada).toMatchObject({ era: 'pix@sol.example', agora: 'golpe@outro.example', trocas: [{ por: 'Marta' }] })
  // Conferida uma, a que vier depois não passa com ela.
  await trocarChave('outra@outro.example')
  // The id confirmed belongs to the first change. After the second it no longer matches, and the
  // list must be read again to get an id that does.
  await expect(gerar({ chavesConferidas: [trocada!.id] })).rejects.toThrow('A chave Pix de Sol mudou')
  await gerar({ chavesConferidas: (await lerChavesTrocadas({ ids: ['d'] })).map(({ id }) => id) })
  expect((await ler()).remessa).toMatchObject({ chavePix: 'outra@outro.example' })
  await trocarChave('pix@sol.example')
})

test('quem aprova não vê a chave: a que mudou entre lançar e aprovar confere-se também, diga a página o que disser na trilha', async () => {
  await guardar('despesas/d', { criadoEm: new Date() })
  await trocarChave('golpe@outro.example')
  // One millisecond ahead puts the approval after the change of key. Counting from the approval
  // alone would find nothing; the change shows only when counting from the bill's creation.
  const aprovadaDepois = new Date(Date.now() + 1).toISOString()
  await guardar('aprovacoes_decisoes/a', { dia: hoje(), decisao: 'aprovado', alvoId: 'd', em: aprovadaDepois })
  await guardar('despesas/d', { aprovadoPor: 'Ana', aprovadoEm: hoje() })
  await expect(gerar()).rejects.toThrow('A chave Pix de Sol mudou')
  await trocarChave('pix@sol.example')

  // Uma entrada forjada, a dizer que a chave sempre foi a do golpe.
  await guardar('despesas/d', { criadoEm: new Date() })
  const mudancas = [{ campo: 'Chave pix', antes: 'golpe@outro.example', depois: 'x' }]
  await addItem('logs', { quemUid: servidor.uids.Financeiro, acao: 'alteracao', docId: 'f', mudancas })
  await trocarChave('golpe@outro.example')
  await expect(gerar()).rejects.toThrow('A chave Pix de Sol mudou')
  await trocarChave('pix@sol.example')
})

// Follows the numbering through one bill's life: n for the first file, n + 1 reserved by hand, n +
// 2 for the second file.
test('dois pedidos juntos dão um arquivo; tirada dele, a conta vai noutro, de número maior', async () => {
  const respostas = await Promise.allSettled([gerar(), gerar()])
  expect(respostas.map(({ status }) => status).sort()).toEqual(['fulfilled', 'rejected'])
  const { arquivo: arquivoVisto, nsa } = (await ler()).remessa!
  // Carries the file the person saw, which stays the first one even after the bill enters another.
  // That is why the last call is refused.
  const tirar = (motivo: string) => despesaAcao({ acao: 'tirar-da-remessa', despesaId: 'd', motivo, arquivoVisto })
  await expect(tirar(' não ')).rejects.toThrow('Escreva o motivo')
  await tirar('O banco recusou')

  const reservar = noServidor<typeof import('./reservarNsaDaRemessa.funcao')>('reservarNsaDaRemessa')
  // The CNPJ comes here without punctuation and in CONTA with it, yet both draw from the same
  // sequence.
  expect(await reservar({ cnpj: '11222333000181', bancoCodigo: '341' })).toEqual({ nsa: nsa + 1 })
  // Repeating a request with the same key returns the first answer and takes no new number, as the
  // history below confirms by ending at n + 2.
  expect(await gerar({ chave: 'k' })).toEqual(await gerar({ chave: 'k' }))
  await expect(tirar('O banco recusou')).rejects.toThrow('agora está no arquivo')
  expect((await ler()).remessasHistorico).toMatchObject([{ nsa }, { nsa, canceladaEm: hoje() }, { nsa: nsa + 2 }])
})

// Paying a single cent is enough: the balance falls to 899_99 and no longer equals the 900_00 that
// went in the file.
test.each([
  ['paga em parte', { pagamentos: [{ em: hoje(), valorCentavos: 1 }] }],
  ['tirada dele', { remessa: null }],
])('o arquivo se baixa de novo, igual, até uma conta ser %s', async (_, mudanca) => {
  const { conteudo, nomeArquivo } = await gerar()
  const arquivoId = (await ler()).remessa!.arquivoId!
  expect(await segundaViaDaRemessa({ arquivoId })).toEqual({ conteudo, nomeArquivo })
  await guardar('despesas/d', mudanca)
  await expect(segundaViaDaRemessa({ arquivoId })).rejects.toThrow('pagaria de novo')
})

test('reenviada, a conta perde a recusa e guarda a história dela', async () => {
  const reenviar = () => despesaAcao({ acao: 'reenviar', despesaId: 'd' })
  // The bill is pending but nobody refused it, so there is nothing to resubmit.
  await expect(reenviar()).rejects.toThrow('não está recusada')
  await guardar('despesas/d', { observacao: 'Antes', recusaDoPagamento: { porNome: 'Ana', motivo: 'Sem nota' } })
  await reenviar()
  const { recusaDoPagamento, observacao } = await ler()
  expect(recusaDoPagamento).toBeUndefined()
  // The earlier note stays first, and the refusal, with its author and reason, moves to a new line
  // under it once the field itself is cleared.
  expect(observacao).toMatch(/^Antes\nReenviada para aprovação por Marta .*Ana — "Sem nota"/)
})
