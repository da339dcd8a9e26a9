/*
 * Checks that the first instalment of the 13º is paid only once, either with the holidays or by
 * its own closing. lancar and pagar go through the page's calculation and then the write,
 * returning a failure code instead of throwing, so a test can compare refusals like ordinary
 * values. The single test is one story: each step depends on the records and the clock left by the
 * one before.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { expect, test } from 'vitest'
import { calcularPeriodoDeFerias } from '@/afastamentos/ferias/calcularPeriodoDeFerias'
import {
  conferenciaDasFerias,
  montarFerias,
  primeiroComSaldo,
  saldosParaLancar,
} from '@/afastamentos/ferias/lancamento'
import type { Ferias } from '@/afastamentos/tipos'
import { PARAMETROS_DO_DP_PADRAO } from '@/cadastro/parametros/padrao'
import type { Funcionario } from '@/cadastro/tipos'
import { fonteDaBase } from '@/data/base/fonte'
import type { Dia } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { addItem, updateItem } from '@/data/gravacao/itens'
import { totaisDoDecimo } from '@/folha/decimo/decimoFechado'
import { valoresCongeladosDasFerias } from '@/folha/ferias/recibo'
import { abrirCasa } from './paraTestes'

/* Férias em dezembro com o adiantamento do 13º, e a 1ª parcela dele que se paga em novembro. */

const { em, gravar, ler, servidor } = await abrirCasa('2026-11-02', 'RH')
const oQueConta =
  noServidor<typeof import('@/afastamentos/ferias/servidor/oQueContaNasFerias.funcao')>('oQueContaNasFerias')
const fecharDecimo = noServidor<typeof import('@/afastamentos/decimo/servidor/fecharDecimo.funcao')>('fecharDecimo')

const PESSOAS = ['marcou-antes', 'marca-depois', 'pagou-antes']
await gravar('empresas/e1', { nome: 'Alfa', cnpj: '11222333000181' })
for (const id of PESSOAS) {
  const ficha = { nome: id, status: 'Ativo', empresaId: 'e1', cargo: 'Porteiro', salarioCentavos: 3000_00 }
  const vinculo = 'CLT - Prazo Indeterminado'
  await gravar(`funcionarios/${id}`, { ...ficha, vinculo, admissao: '2025-07-01', pontoDesde: '2025-07-01' })
}
const fichaDe = async (id: string) => (await ler<Funcionario>('funcionarios')).find(um => um.id === id)!

/** O formulário, e depois dele o servidor, a quem a página já não pergunta nada. */
async function lancar(quem: string, inicio: Dia, adiantar13 = true) {
  const ficha = await fichaDe(quem)
  const { parcelasDoDecimo } = (await oQueConta({ pessoas: [quem] }))[quem]!
  const pedido = { inicio, dias: 30, abono: 0, adiantar13 }
  const aquisitivo = primeiroComSaldo(saldosParaLancar(ficha, [], hoje(), [], inicio))!
  const doFormulario = { ficha, pedido, aquisitivo, registrosDaPessoa: [], parcelasDoDecimo, hoje: hoje() }
  const conferencia = conferenciaDasFerias(doFormulario)
  const ferias = montarFerias({ funcionario: ficha, pedido, aquisitivo, conferencia })
  const id = await addItem('ferias', ferias).catch(({ code }) => code as string)
  return { id, erros: conferencia.erros }
}

/**
 * The 13º advance is worked out for the given payment date and frozen into the record. On success
 * that amount comes back, otherwise the code of the refusal.
 */
async function pagar(id: string, pagoEm: Dia) {
  const ferias = (await ler<Ferias>('ferias')).find(umas => umas.id === id)!
  const pedido = { ferias, ficha: await fichaDe(ferias.funcionarioId), parametros: PARAMETROS_DO_DP_PADRAO }
  const { recibo, ...bases } = calcularPeriodoDeFerias({ ...pedido, pagamento: pagoEm }, fonteDaBase())
  const valores = valoresCongeladosDasFerias(recibo, bases.remuneracaoBaseCentavos, bases.mediaVariaveisCentavos)
  return updateItem('ferias', id, { status: 'Paga', pagoEm, valores }).then(
    () => valores.adiantamento13Centavos,
    ({ code }) => code as string,
  )
}

test('a 1ª parcela do 13º paga-se uma vez: pelas férias, ou pelo fechamento dela', async () => {
  const marcadas = await lancar('marcou-antes', '2026-12-07')
  const pagas = await lancar('pagou-antes', '2026-11-23')
  expect([marcadas.erros, pagas.erros]).toEqual([[], []])

  em('2026-11-20')
  // Three salaries of R$ 3.000,00 make 9.000,00, half of it is the 4.500,00 instalment and 8% is
  // the 720,00 of FGTS. The two people with holidays booked are included, since neither advance
  // has been paid yet.
  const totais = { pessoas: 3, brutoCentavos: 9000_00, fgtsCentavos: 720_00, primeiraParcelaCentavos: 4500_00 }
  const totaisVistos = { ...totaisDoDecimo([]), ...totais }
  const primeira = { ano: 2026, parcela: 'primeira', empresaId: 'e1', pagamentoEm: '2026-11-30' } as const
  await fecharDecimo({ ...primeira, totaisVistos })
  await servidor.gatilhos.esperar()

  const JA_SE_PAGA = 'A 1ª parcela do 13º de 2026 já se paga à parte, em 30/11/2026.'
  expect(await lancar('marca-depois', '2026-12-07')).toEqual({ id: 'failed-precondition', erros: [JA_SE_PAGA] })
  // Without the advance nothing is paid twice, so the form accepts the same dates. Holidays in
  // February 2027 are accepted with it, because the closed instalment belongs to 2026.
  expect((await lancar('marca-depois', '2026-12-07', false)).erros).toEqual([])
  expect((await lancar('marca-depois', '2027-02-01')).erros).toEqual([])
  expect(await pagar(pagas.id, '2026-11-20')).toBe('failed-precondition')

  em('2026-12-04')
  // Payment on 4 December would come after the instalment of 30 November, so the advance marked
  // before the closing is refused too.
  expect(await pagar(marcadas.id, '2026-12-04')).toBe('failed-precondition')
  // Só agora se registra o que saiu antes da parcela: o 13º completo abate as duas.
  expect(await pagar(pagas.id, '2026-11-20')).toBe(1500_00)
})
