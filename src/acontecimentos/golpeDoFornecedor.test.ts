/*
 * Follows supplier payments through a change of Pix key or bank account, by bank file, by hand and
 * by bank statement, and checks when the payer is stopped or warned. The bank-file tests ask for
 * the pending changes, pass their ids back as confirmed and look at the key written in the file.
 * The last test pays outside the file and reads the warnings each payment returns. All of them
 * share one database, one paying account and a clock that each step sets before acting, because a
 * change counts by its date against earlier payments.
 */
import { expect, test } from 'vitest'
import { addItem, deleteItem, updateItem } from '@/data/gravacao/itens'
import type { Despesa } from '@/data/lancamentos/despesa'
import { servicoDeConciliacao } from '@/financeiro/conciliacao/casar/servicoDeConciliacao'
import { despesaAcao, gravarOuFalhar } from '@/financeiro/pagar/chamadas'
import { lerChavesTrocadas, lerTrocasDoFornecedor } from '@/financeiro/remessa/chavesTrocadas'
import { chaveDaContaQuePaga } from '@/financeiro/remessa/contaQuePaga'
import { gerarRemessaDeDespesas, segundaViaDaRemessa } from '@/financeiro/remessa/gerarRemessa'
import { abrirCasa } from './paraTestes'

/*
 * "Mudamos de conta": alguém escreve pelo fornecedor, e troca-se a chave Pix. Descobre-se depois do segundo pagamento, com o
 * terceiro já no arquivo do banco. As contas podem ter-se lançado todas antes da troca, ou cada uma no seu mês.
 */
const { banco, em, gravar, raiz } = await abrirCasa('2026-08-01', 'Financeiro')
const CONTA = { nomeEmpresa: 'B', cnpj: '11.222.333/0001-81', bancoCodigo: '341', agencia: '1', conta: '2' }
await gravar('config/remessa', { contas: [CONTA] })
await gravar('empresas/b', { nome: 'B', cnpj: '11222333000181' })

const [A_DELE, A_DO_GOLPE] = ['pix@sol.example', 'golpe@outro.example']
const valorCentavos = 900_00

// The second value works as a switch: any date launches all four bills before the change, null
// launches each bill in its own month.
test.each([
  ['em três parcelas', '2026-08-01'],
  ['todo mês', null],
])('o que se paga %s não vai a uma chave trocada que ninguém conferiu', async (como, lancadasEm) => {
  em('2026-08-01')
  // A name per case gives each run its own supplier, and the bill ids are built from the
  // supplier's id, so the two runs do not collide.
  const nome = `Sol ${como}`
  const id = await addItem('fornecedores', { nome, chavePix: A_DELE, ativo: true })
  const lancar = (mes: string) =>
    gravarOuFalhar([
      {
        op: 'criar',
        id: `${id}-${mes}`,
        campos: { valorCentavos, fornecedorId: id, fornecedorNome: nome, empresaId: 'b', dataCompetencia: `${mes}-01` },
      },
    ])
  const remessaDe = async (mes: string) => (await banco.ler<Despesa>(`${raiz}/despesas/${id}-${mes}`))!.remessa!
  // Without the second argument nobody has confirmed anything, which is how the refusal below is
  // provoked.
  const gerar = (mes: string, chavesConferidas: string[] = []) =>
    gerarRemessaDeDespesas({
      ...{ ids: [`${id}-${mes}`], dataPagamento: `${mes}-10`, totalVistoCentavos: valorCentavos, chavesConferidas },
      contaQuePaga: chaveDaContaQuePaga(CONTA),
    })
  const trocadas = (mes: string) => lerChavesTrocadas({ ids: [`${id}-${mes}`] })
  // Plays the user who ticks every change shown: the ids just read go straight back as confirmed.
  // With nothing pending the list is empty and this equals a plain gerar.
  const conferirEGerar = async (mes: string) =>
    gerar(
      mes,
      (await trocadas(mes)).map(troca => troca.id),
    )
  const MESES = ['2026-08', '2026-09', '2026-10', '2026-11']

  for (const mes of MESES) if (lancadasEm) await lancar(mes)
  if (!lancadasEm) await lancar('2026-08')
  em('2026-08-05')
  expect((await gerar('2026-08')).conteudo).toContain(A_DELE)

  em('2026-08-20')
  await updateItem('fornecedores', id, { chavePix: A_DO_GOLPE })
  for (const mes of ['2026-09', '2026-10']) {
    em(`${mes}-05`)
    if (!lancadasEm) await lancar(mes)
    if (mes === '2026-09') {
      // The refusal comes first because the confirmation further down lets the same bill through.
      await expect(gerar(mes)).rejects.toThrow(`A chave Pix de ${nome} mudou`)
      expect(await trocadas(mes)).toMatchObject([{ era: A_DELE, agora: A_DO_GOLPE, trocas: [{ por: 'Marta' }] }])
    }
    // Quem confere pergunta a quem escreveu, que diz que sim.
    expect((await conferirEGerar(mes)).conteudo).toContain(A_DO_GOLPE)
    // Marks the bill as paid, so September and October both count as payments made to the new key.
    await despesaAcao({
      ...{ acao: 'pagar', despesaId: `${id}-${mes}`, em: `${mes}-05` },
      ...{ valorCentavos, saldoVistoCentavos: valorCentavos },
    })
  }

  em('2026-11-05')
  if (!lancadasEm) await lancar('2026-11')
  // This file is generated while the wrong key is still on record, so it carries that key when the
  // record is put right on the next line.
  await conferirEGerar('2026-11')
  await updateItem('fornecedores', id, { chavePix: A_DELE })
  // Read before the bill leaves the file: the second copy needs the file's id, and the removal has
  // to say which file the user saw.
  const { arquivo, arquivoId } = await remessaDe('2026-11')
  await expect(segundaViaDaRemessa({ arquivoId: arquivoId! })).rejects.toThrow('já não é a deste arquivo')
  await despesaAcao({
    ...{ acao: 'tirar-da-remessa', despesaId: `${id}-2026-11` },
    ...{ motivo: 'A chave era de um golpe', arquivoVisto: arquivo },
  })
  // Restoring the old key is itself a change, so this goes through the confirming path again.
  expect((await conferirEGerar('2026-11')).conteudo).toContain(A_DELE)
})

test('o cadastro que se apagou e se fez de novo confere-se uma vez, e não todos os meses', async () => {
  em('2026-08-01')
  const deNovo = { nome: 'Lua', cnpj: '11222333000181', chavePix: A_DELE, ativo: true }
  const fornecedorId = await addItem('fornecedores', deNovo)
  await deleteItem('fornecedores', fornecedorId)
  // The new id is thrown away on purpose: the bills below keep pointing at the deleted record, as
  // old bills would.
  await addItem('fornecedores', deNovo)
  const pedidas: number[] = []
  for (const mes of ['2026-09', '2026-10']) {
    em(`${mes}-05`)
    const id = `lua-${mes}`
    const campos = { valorCentavos, fornecedorId, fornecedorNome: 'Lua', empresaId: 'b', dataCompetencia: `${mes}-01` }
    await gravarOuFalhar([{ op: 'criar', id, campos }])
    const chavesConferidas = (await lerChavesTrocadas({ ids: [id] })).map(troca => troca.id)
    pedidas.push(chavesConferidas.length)
    await gerarRemessaDeDespesas({
      ...{ ids: [id], dataPagamento: `${mes}-10`, totalVistoCentavos: valorCentavos, chavesConferidas },
      contaQuePaga: chaveDaContaQuePaga(CONTA),
    })
  }
  // September asks for one confirmation although the key is the same text as before; October,
  // after that confirmed file, asks for none.
  expect(pedidas).toEqual([1, 0])
})

test('quem paga no aplicativo do banco ouve, uma vez, que a chave ou a conta mudou desde o último pagamento', async () => {
  em('2026-08-01')
  await gravar('contas_financeiras/itau', { apelido: 'Itaú', empresaId: 'b' })
  const nome = 'Mar Limpeza'
  const fornecedorId = await addItem('fornecedores', { nome, chavePix: A_DELE, conta: '1234-5', ativo: true })
  // Pays one new bill and returns the warnings. The day serves as bill id and statement id, so no
  // day may be used twice.
  const pagarEm = async (dia: string, peloExtrato: boolean, linhaDigitavel = '') => {
    em(dia)
    const id = `mar-${dia}`
    const campos = { fornecedorId, fornecedorNome: nome, empresaId: 'b', dataCompetencia: dia, linhaDigitavel }
    await gravarOuFalhar([{ op: 'criar', id, campos: { ...campos, valorCentavos } }])
    // Money leaving the account is negative in a statement, hence the minus sign.
    const transacao = { fitid: dia, data: dia, valorCentavos: -valorCentavos, memo: 'PIX ENVIADO', tipo: '' }
    const { avisos } = peloExtrato
      ? await servicoDeConciliacao.conciliarPar({
          ...{ linha: { contaId: 'itau', transacao }, colecao: 'despesas', tituloId: id },
        })
      : await despesaAcao({ acao: 'pagar', despesaId: id, em: dia, valorCentavos, saldoVistoCentavos: valorCentavos })
    return avisos
  }
  for (const [peloExtrato, ano] of [
    [false, 2026],
    [true, 2027],
  ] as const) {
    // Quiet in the second round too, because the November payment of the first came after that
    // year's last change.
    expect(await pagarEm(`${ano}-08-05`, peloExtrato)).toEqual([])
    em(`${ano}-08-20`)
    await updateItem('fornecedores', fornecedorId, { chavePix: `${ano}@outro.example` })
    // O boleto não vai pela chave: pagá-lo não a confere.
    expect(await pagarEm(`${ano}-08-25`, peloExtrato, '0'.repeat(47))).toEqual([])
    // Antes de pagar, a ficha de onde se copia a chave já o diz.
    expect(await lerTrocasDoFornecedor({ fornecedorId })).toEqual([expect.stringContaining('depois do último')])
    // The change of 20 August is still reported here, since the boleto of the 25th did not use it
    // up; the October payment is then silent.
    expect(await pagarEm(`${ano}-09-05`, peloExtrato)).toEqual([
      expect.stringContaining(`A chave Pix de ${nome} mudou em 20/08/${ano}`),
    ])
    expect(await pagarEm(`${ano}-10-05`, peloExtrato)).toEqual([])
    expect(await lerTrocasDoFornecedor({ fornecedorId })).toEqual([])
    em(`${ano}-10-20`)
    await updateItem('fornecedores', fornecedorId, { conta: `${ano}-1` })
    expect(await pagarEm(`${ano}-11-05`, peloExtrato)).toEqual([expect.stringContaining('A conta bancária de')])
  }
  // Apagado o cadastro e feito outro, as contas que já lá estavam pagam-se pelos dados do novo.
  em('2027-11-20')
  await deleteItem('fornecedores', fornecedorId)
  await addItem('fornecedores', { nome, chavePix: A_DO_GOLPE, ativo: true })
  // 20/11 is the day the record was made again, so the warning is dated by the replacement.
  expect(await pagarEm('2027-12-05', false)).toEqual([expect.stringContaining(`A chave Pix de ${nome} mudou em 20/11`)])
})
