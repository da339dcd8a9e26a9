/*
 * Follows one monthly contract through its billing to prove that a raise written in May, but valid
 * from January, ends up fully charged. The clock only moves forward, and each step leaves the
 * invoices the next one needs: four months billed, three of them issued, two disputed or
 * corrected, then the raise, the April invoice, the January difference, and May. The last
 * assertion adds up the invoices, so a missed or doubled difference shows as a wrong total.
 */
import { expect, test } from 'vitest'
import type { Dia, Mes } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { somaDe } from '@/data/empresa/somaDe'
import { updateItem } from '@/data/gravacao/itens'
import { abrirContrato, camposDoContrato } from '@/faturamento/contratos/formulario/formularioDoContrato'
import { atualizarContrato, criarContrato } from '@/faturamento/contratos/formulario/salvarContrato'
import { comAMudanca, porAcertarNosFaturados } from '@/faturamento/contratos/mesCobrado'
import { sugestoesDeReajuste } from '@/faturamento/contratos/reajusteContrato'
import { emitirUmaFatura } from '@/faturamento/emitir/emitirFaturas'
import type { PedidoDeEmissao } from '@/faturamento/emitir/tipos'
import { acaoDaFatura } from '@/faturamento/fatura/acaoDaFatura'
import { registrarAcaoDoMes } from '@/faturamento/fechamento/registrarAcaoDoMes'
import type { Contrato, Fatura } from '@/faturamento/tipos'
import { abrirCasa } from './paraTestes'

/*
 * A 12 de maio assina-se o reajuste de um contrato, a valer de janeiro. O cliente contestou fevereiro e março, e março já
 * se corrigiu para menos; abril está por emitir, num mês que o faturamento já fechou.
 */

const { em, gravar, ler, rotina, servidor } = await abrirCasa('2026-01-01')
const MOTIVO = 'Combinado com o cliente'

await gravar('empresas/e', { nome: 'Sul', cnpj: '11.222.333/0001-81', regimeTributario: 'presumido' })
await gravar('clientes/c', { nome: 'Porto', cnpj: '11.444.777/0001-61' })

const emitir = (item: PedidoDeEmissao, justificativa?: string) => emitirUmaFatura({ ...item, justificativa })
const faturas = () => ler<Fatura>('faturas')
/**
 * Takes the first invoice found for the month, which is enough because the months asked for have
 * just one. The extra invoice issued later is filed under May.
 */
const doMes = async (mes: Mes) => (await faturas()).find(({ competencia }) => competencia === mes)!

/**
 * The messages are worked out from the contract and invoices as they stand before the save, since
 * the save may change what is still open. They are returned only after the triggers settle.
 */
async function escreverOValor(valorMensalCentavos: number, valeDesde: Dia): Promise<string[]> {
  const contrato = (await ler<Contrato>('contratos'))[0]!
  const depois = comAMudanca(contrato, { valorMensalCentavos }, valeDesde, hoje())
  const dito = porAcertarNosFaturados(contrato, depois, await faturas())
  const campos = camposDoContrato({ ...abrirContrato(contrato), valorMensalCentavos }, contrato, 'Marta', '')
  await atualizarContrato(contrato, { ...campos, valeDesde })
  await servidor.gatilhos.esperar()
  return dito
}

test('de cada mês se sabe o que falta, e o que só o cliente pode dizer', async () => {
  const termos: Partial<Contrato> = {
    ...{ empresaId: 'e', clienteId: 'c', status: 'Ativo', diaVencimento: 20, descricao: 'Vigilância' },
    ...{ reajusteIndice: 'Dissídio da categoria', valorMensalCentavos: 10_000_00, vigenciaInicio: '2025-01-01' },
  }
  const contratoId = await criarContrato(camposDoContrato(abrirContrato(termos), {}, 'Marta', ''), [])
  // Each run bills the month before: the one on 1 February makes the 2026-01 invoice and the one
  // on 1 May makes 2026-04.
  for (const dia of ['2026-02-01', '2026-03-01', '2026-04-01', '2026-05-01']) {
    em(dia)
    await rotina('faturarOMes')
    await servidor.gatilhos.esperar()
    // Dates are compared as text: '2026-04-01' sorts before '2026-05', but '2026-05-01', being
    // longer, does not. So January to March are issued and April stays prevista.
    if (dia < '2026-05') for (const { id } of await faturas()) await emitir({ tipo: 'prevista', faturaId: id }, MOTIVO)
  }
  const [fevereiro, marco] = [await doMes('2026-02'), await doMes('2026-03')]
  // February is disputed with no agreed amount and March goes down to 9.000,00, so neither month
  // can be settled by the plain 600,00 that January lacks.
  const contestacao = { em: hoje(), por: 'Marta', motivo: 'Faltou um vigilante', valorCentavos: null }
  await updateItem('faturas', fevereiro.id, { contestacao })
  await acaoDaFatura({ acao: 'editar', faturaId: marco.id, campos: { valorCentavos: 9_000_00 }, motivo: MOTIVO })
  const mes: Mes = '2026-04'
  await registrarAcaoDoMes({ acao: 'fechar', mes, motivo: 'Abril emite-se depois do acordo' })

  em('2026-05-12')
  expect(await escreverOValor(10_600_00, '2026-01-01')).toEqual([
    expect.stringMatching(/^01\/2026 já saiu pelo valor de antes: faltam .*600,00\. Cobre-os/),
    expect.stringMatching(/^02\/2026 e 03\/2026 não se cobraram, ou não se aceitaram, por inteiro: confira/),
  ])
  const contratos = await ler<Contrato>('contratos')
  expect(sugestoesDeReajuste({ contratos, hoje: hoje(), indices: null })).toEqual([])

  // A que o mês fechado não deixou seguir o contrato não sai pelo valor de antes sem ninguém saber.
  await registrarAcaoDoMes({ acao: 'reabrir', mes, motivo: MOTIVO })
  const abril = await doMes(mes)
  // April was closed when the raise was written and still has the old value. Asked without a
  // justification, the emission answers with the contract's new value; the invoice goes out only
  // after it is corrected.
  expect((await emitir({ tipo: 'prevista', faturaId: abril.id })).texto).toMatch(/o contrato vale agora .*10\.600,00/)
  await acaoDaFatura({ acao: 'editar', faturaId: abril.id, campos: { valorCentavos: 10_600_00 }, motivo: MOTIVO })
  expect(await emitir({ tipo: 'prevista', faturaId: abril.id }, MOTIVO)).toMatchObject({ estado: 'emitida' })
  const corpo = { clienteId: 'c', contratoId, competencia: '2026-05', valorCentavos: 600_00 }
  const diferenca = { ...corpo, status: 'Prevista', dataVencimento: '2026-06-20' } as const
  // Charges what January lacks: 10.600,00 less 10.000,00 is 600,00.
  await emitir({ tipo: 'avulsa', idempotencia: 'diferenca', adicional: true, corpo: diferenca }, MOTIVO)

  em('2026-06-01')
  await rotina('faturarOMes')
  // Sem os contestados, o mesmo que se cobraria se o reajuste se tivesse escrito em janeiro.
  const sem = [fevereiro.id, marco.id]
  const cobrado = (await faturas()).filter(({ id }) => !sem.includes(id))
  // January 10.000,00, the difference 600,00, April 10.600,00 and May 10.600,00 make 31.800,00,
  // which is three months at the new value.
  expect(somaDe(cobrado, um => um.valorCentavos)).toBe(3 * 10_600_00)
})
