/*
 * Exercises refuelling from the form to the reimbursement against the test server, signed in first
 * as a Colaborador. The tests share one database and one car, so counts are compared with a value
 * taken beforehand instead of a fixed number. The last test switches the session to Financeiro,
 * and for that reason has to stay last: whatever ran after it would no longer be the employee.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { expect, test } from 'vitest'
import { assinaturaDeExemplo } from '@/data/demonstracao/foto'
import { fotosEsperandoEnvio } from '@/data/fotos/filaDeFotos'
import { lerOrgIdAtual } from '@/sessao/ambiente'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import type { Abastecimento } from '../tipos'
import { lerAbastecimento, situacaoDoReembolso } from './abastecimento'
import { abastecimentoEmBranco, dicaDoPagamento, errosDoAbastecimento, pendenciaDoKmAbastecido } from './preencher'
import { AbastecimentoRecusado, novosIds, registrarAbastecimento } from './registrarAbastecimento'

const { servidor } = await entrarNoAmbienteDeTeste('Colaborador')
const { banco, gatilhos, uids } = servidor
const RAIZ = `orgs/${lerOrgIdAtual()}`
const FOTO = `data:image/jpeg;base64,${Buffer.from([0xff, 0xd8, 0xff, 0, 0]).toString('base64')}`
const EU = { uid: uids.Colaborador, nome: 'Marta' }
const carro = { id: 'c1', placa: 'ABC1D23', postoId: '', combustivel: 'flex' }
// The reading is dated now, so the 50,010 km of the base form is a plausible step of 10 km, while
// 500,100 is not.
await banco.criar(`${RAIZ}/veiculos/c1`, { placa: 'ABC1D23', kmAtual: 50_000, kmAtualEm: new Date().toISOString() })

/**
 * The base case for every test here that needs a form: paid by the driver, with coupon and
 * signature. The value is in centavos, so 240_00 is R$ 240,00. Each test spreads its own change
 * over it.
 */
const doMeuBolso = {
  ...abastecimentoEmBranco(EU, carro),
  km: '50010',
  litros: '40,5',
  valorCentavos: 240_00,
  pagamento: 'proprio' as const,
  cupom: FOTO,
  assinatura: assinaturaDeExemplo('Ana'),
}
const quantos = (colecao: string) => banco.contar(`${RAIZ}/${colecao}`)

test('recusado, não fica pedido de reembolso nem foto; sem cupom, não há o que reembolsar', async () => {
  const antes = await quantos('despesas_campo')
  // Fresh ids on each attempt, because those of a refused one must not be used again.
  const tentar = (mudanca: object) =>
    registrarAbastecimento({ ids: novosIds(), form: { ...doMeuBolso, ...mudanca }, veiculo: carro, autor: EU })
  // The saving function does not run the form's error check, so this refusal comes from the write
  // itself and proves that the whole batch falls together.
  await expect(tentar({ km: '500100' })).rejects.toThrow(AbastecimentoRecusado)
  expect([await quantos('despesas_campo'), await quantos('despesas_campo_fotos')]).toEqual([antes, antes])
  expect((await fotosEsperandoEnvio()).quantas).toBe(0)
  expect(await tentar({ cupom: null })).toBe('Abastecimento registrado.')
  expect(await quantos('despesas_campo')).toBe(antes)
})

test.each([
  [{}, undefined],
  [{ cupom: null }, 'Sem a foto do cupom'],
  [{ motorista: { uid: 'bia', nome: 'Bia' } }, 'em seu nome. Se quem pagou foi Bia'],
  [{ motorista: { uid: 'bia', nome: 'Bia' }, pagamento: 'empresa' as const }, undefined],
])('de quem é o reembolso: %j', (mudanca, dica) => {
  const dita = dicaDoPagamento({ ...doMeuBolso, ...mudanca }, EU.uid)
  // An expected undefined passes straight through and demands no hint at all; a text only has to
  // be contained in the hint.
  expect(dita).toEqual(dica && expect.stringContaining(dica))
})

test('o km cabe entre as leituras do carro', () => {
  const lido = { kmAtual: 50_000, kmAtualEm: '2026-06-10T12:00:00Z', liberacaoKm: null }
  // Fills in the rest of the instant: '09T12:00' becomes 2026-06-09T12:00:00Z, one day before the
  // car's reading.
  const conferir = (km: number, em: string) => pendenciaDoKmAbastecido(km, `2026-06-${em}:00Z`, lido)
  expect([conferir(49_900, '09T12:00'), conferir(50_100, '10T18:00')]).toEqual(['', ''])
  expect(conferir(500_100, '09T12:00')).toContain('Confira o painel')
  expect(conferir(49_900, '10T18:00')).toContain('menor que a última registrada')
  const erros = errosDoAbastecimento({ ...doMeuBolso, hora: '7:', litros: 'x', km: '1,5' }, lido, Date.now())
  // The three are the moment ('7:' is not a full hour), the litres ('x') and the km ('1,5'). Car
  // and value come valid from the base form.
  expect(Object.values(erros).filter(Boolean)).toHaveLength(3)
})

test('o que o motorista pagou vai com o cupom ao financeiro, e volta como reembolsado', async () => {
  const ids = novosIds()
  expect(await registrarAbastecimento({ ids, form: doMeuBolso, veiculo: carro, autor: EU })).toBe(
    'Abastecimento registrado e o reembolso foi para a fila do financeiro.',
  )
  // The state of the reimbursement is filled in by the server's triggers, so each step waits for
  // them before reading again.
  await gatilhos.esperar()
  // Reads the record anew on every call; a copy kept from before would never show the progress.
  const estado = async () => {
    const feito = lerAbastecimento(await banco.ler<Abastecimento>(`${RAIZ}/abastecimentos/${ids.abastecimento}`), 'x')
    return situacaoDoReembolso(feito, feito.pedidoDeReembolso).estado
  }
  expect(await estado()).toBe('aguardando-aprovacao')
  expect(await banco.ler(`${RAIZ}/despesas_campo_fotos/${ids.fotoDaDespesa}`)).toMatchObject({
    despesaCampoId: ids.despesa,
    dataUrl: FOTO,
  })
  expect(await banco.ler(`${RAIZ}/frota_assinaturas/${ids.abastecimento}`)).toMatchObject({ participantes: [EU.uid] })

  await entrarNoTeste(servidor, 'Financeiro')
  const decidir =
    noServidor<typeof import('@/financeiro/reembolsar/servidor/decidirDespesaDeCampo.funcao')>('decidirDespesaDeCampo')
  await decidir({ id: ids.despesa, decisao: 'aprovar', em: '2026-03-20', centroCustoId: 'sede' })
  await gatilhos.esperar()
  expect(await estado()).toBe('a-pagar')
  // The approved expense lives under the field expense's id with the prefix 'campo_'. Marking it
  // as paid there is what the triggers carry back to the refuelling.
  await banco.atualizar(`${RAIZ}/despesas/campo_${ids.despesa}`, { status: 'Pago', dataPagamento: '2026-03-20' })
  await gatilhos.esperar()
  expect(await estado()).toBe('reembolsado')
})
