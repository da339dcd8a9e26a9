import { noServidor } from '@nuvem/cliente/funcoes'
import { expect, test } from 'vitest'
import { situacaoDaFatura } from '@/eventos/faturas/fatura'
import { lerTitulosDosEventos } from '@/eventos/livros/servidor/lerTitulosDosEventos'
import type { FaturaDeEvento } from '@/eventos/tiposDaNoite'
import { servicoDeConciliacao } from '@/financeiro/conciliacao/casar/servicoDeConciliacao'
import type { ContaFinanceira } from '@/financeiro/contas/tipos'
import { montarDemonstrativo } from '@/financeiro/demonstrativos/motor/montarDemonstrativo'
import { lerFiltros } from '@/financeiro/demonstrativos/quadro/filtros'
import { movimentosEntreEmpresas, paresEntreEmpresas } from '@/financeiro/entreEmpresas/contaCorrente'
import { fluxoDasFaturas } from '@/financeiro/projecao/movimentos'
import { abrirCasa } from './paraTestes'

/* A casa paga um terço em dinheiro à porta, um terço por Pix à outra empresa do grupo, e o resto em trinta dias. */

const NOITE = '2026-12-18'
const DO_PIX = '2026-12-21'
const DO_RESTO = '2027-01-20'
const { pagina, banco, raiz, em, gravar, ler } = await abrirCasa(NOITE)
const { nuvem } = pagina
const naFatura = noServidor<typeof import('@/eventos/faturas/servidor/faturaDoEvento.funcao')>('faturaDoEvento', {
  nuvem,
})
const noCaixa = noServidor<typeof import('@/financeiro/servidor/gravarMovimentoDeCaixa.funcao')>(
  'gravarMovimentoDeCaixa',
  { nuvem },
)

for (const id of ['alfa', 'beta']) {
  await gravar(`empresas/${id}`, { nome: id })
  await gravar(`contas_financeiras/${id}`, { apelido: id, empresaId: id, tipo: 'corrente' })
}
await gravar('contas_financeiras/gaveta', { apelido: 'Gaveta', empresaId: 'alfa', tipo: 'caixinha' })
const abertura = { tipo: 'abertura', dia: NOITE, valorCentavos: 100_00, responsavel: 'Marta' } as const
await noCaixa({ contaId: 'gaveta', movimento: abertura })
await gravar('eventos_clientes/casa', { nome: 'Casa Ltda.' })

/** Três vigilantes a R$ 300,00, cobrados pela Alfa. */
async function emitir(id: string): Promise<string> {
  em(NOITE)
  const noite = { localId: 'l', localNome: 'Clube', clienteId: 'casa', data: NOITE, status: 'Encerrado' }
  await gravar(`eventos/${id}`, {
    ...{ ...noite, nome: '', encerradoEm: `${NOITE}T12:00:00Z`, escalados: [] },
    vagas: [{ funcao: 'Vigilante', quantidade: 3 }],
  })
  const vaga = { i: 0, funcao: 'Vigilante', diariaCentavos: 150_00, cobradoCentavos: 300_00 }
  await gravar(`eventos_valores/${id}`, { localId: 'l', data: NOITE, vagas: [vaga], escalados: [], materiais: [] })
  for (const quem of ['ana', 'beto', 'caio'])
    await gravar(`eventos_presencas/${id}__${quem}`, {
      ...{ eventoId: id, localId: 'l', localNome: 'Clube', data: NOITE, prestadorId: quem, prestadorNome: quem },
      ...{ funcao: 'Vigilante', diariaCentavos: 0, saidaEm: `${NOITE}T11:00:00Z` },
    })
  const semAjustes = { descontoCentavos: 0, acrescimoCentavos: 0, diasDeVencimento: 0, observacao: '' }
  const pedido = { chave: `fatura-${id}`, clienteId: 'casa', empresaId: 'alfa', eventoIds: [id], ...semAjustes }
  await naFatura({ acao: 'emitir', ...pedido, totalVistoCentavos: 900_00 })
  return pedido.chave
}

const receber = (faturaId: string, dia: string, contaBancariaId: string, recebido: number, mais = {}) =>
  naFatura({
    ...{ acao: 'receber', chave: `${faturaId}-${contaBancariaId}`, faturaId, em: dia, contaBancariaId },
    ...{ valorCentavos: 300_00, recebidoVistoCentavos: recebido, ...mais },
  })
const lerFatura = async (id: string) => (await banco.ler<FaturaDeEvento>(`${raiz}/eventos_faturas/${id}`))!
const naGaveta = async () =>
  (await banco.ler<ContaFinanceira>(`${raiz}/contas_financeiras/gaveta`))!.saldo!.valorCentavos / 100

/** O Pix que foi parar à Beta: dado por recebido à mão, ou pela linha do extrato dela. */
const DO_PIX_ERRADO: Record<string, (faturaId: string) => Promise<unknown>> = {
  async 'à mão'(id) {
    await expect(receber(id, DO_PIX, 'beta', 300_00)).rejects.toThrow('Marque "Entendi"')
    await receber(id, DO_PIX, 'beta', 300_00, { entreEmpresas: true })
  },
  async 'pelo extrato da Beta'(id) {
    const transacao = { fitid: id, valorCentavos: 300_00, data: DO_PIX, memo: 'PIX CASA LTDA', tipo: '' }
    const escolhidos = [{ lado: 'fatura' as const, colecao: 'eventos_faturas' as const, id, descricao: id }]
    const pedido = { linha: { contaId: 'beta', transacao }, escolhidos }
    await expect(servicoDeConciliacao.conciliarConjunto(pedido)).rejects.toThrow('Marque "Entendi"')
    await servicoDeConciliacao.conciliarConjunto({ ...pedido, entreEmpresas: true })
    await servicoDeConciliacao.desfazer(pedido)
    expect((await lerFatura(id)).recebimentos).toMatchObject([{ contaBancariaId: 'gaveta' }])
    await servicoDeConciliacao.conciliarConjunto({ ...pedido, entreEmpresas: true })
  },
}

test.each(Object.keys(DO_PIX_ERRADO))('a casa paga em três partes, com o Pix dado por recebido %s', async como => {
  for (const { id } of await ler('eventos_faturas')) await banco.apagar(`${raiz}/eventos_faturas/${id}`)
  const antes = await naGaveta()
  const id = await emitir(como.length.toString())
  em(DO_PIX)
  const frase = await receber(id, NOITE, 'gaveta', 0, { restoVenceEm: DO_RESTO })
  expect(frase).toContain('Falta R$ 600,00 — a fatura continua em aberto, e vence em 20/01/2027.')
  await DO_PIX_ERRADO[como]!(id)

  // O dinheiro da porta está na gaveta, de onde se pode pagar a equipe.
  expect((await naGaveta()) - antes).toBe(300)
  const fatura = await lerFatura(id)
  expect([fatura.valorPagoCentavos, situacaoDaFatura(fatura, '2027-01-05')]).toEqual([600_00, 'emitida'])

  const titulos = await lerTitulosDosEventos(banco, 'alfa', { de: '2026-12', ate: '2027-01', caixa: true }, DO_PIX)
  const contas = await ler<ContaFinanceira>('contas_financeiras')
  // A Beta deve à Alfa o que recebeu por ela, e a receita continua da Alfa.
  const registros = { ...titulos, despesas: [], contas, transferencias: [] }
  expect(paresEntreEmpresas(movimentosEntreEmpresas(registros).movimentos)).toMatchObject([
    { a: 'alfa', b: 'beta', saldoCentavos: 300_00 },
  ])
  const doMes = new URLSearchParams('de=2026-12&ate=2026-12&passo=periodo')
  const dfc = (empresaId: string) => {
    const filtros = { ...lerFiltros(doMes, 'dfc', '2026-12-31'), empresaId }
    const { linhas } = montarDemonstrativo('dfc', filtros, [], '2026-12-31', {
      ...{ ...registros, pontos: [], contratos: [] },
    })
    const de = (linhaId: string) => linhas.find(um => um.id === linhaId)!.celulas[0]!.valorCentavos / 100
    return [de('recebimentos'), de('emprestimos-grupo'), de('variacao')]
  }
  expect([dfc('alfa'), dfc('beta')]).toEqual([
    [600, -300, 300],
    [0, 300, 300],
  ])
  // E o resto espera-se no dia combinado.
  const porVir = fluxoDasFaturas(titulos.faturas, DO_PIX).filter(({ data }) => data > DO_PIX)
  expect(porVir).toMatchObject([{ data: DO_RESTO, valorCentavos: 300_00 }])
})

test('desfeita a baixa, o dinheiro sai da gaveta, a outra empresa já não deve nada, e a fatura vence quando vencia', async () => {
  const antes = await naGaveta()
  const id = await emitir('desfeita')
  em(DO_PIX)
  await receber(id, NOITE, 'gaveta', 0, { restoVenceEm: '2027-01-05' })
  await receber(id, DO_PIX, 'beta', 300_00, { entreEmpresas: true, restoVenceEm: DO_RESTO })
  await naFatura({ acao: 'desfazer-baixa', faturaId: id, motivo: 'era de outra casa', recebidoVistoCentavos: 600_00 })
  const { recebimentos, dataVencimento } = await lerFatura(id)
  expect([(await naGaveta()) - antes, recebimentos, dataVencimento]).toEqual([0, undefined, NOITE])
})
