import { atualizarDocumento, documentoPorCaminho } from '@nuvem/cliente/banco'
import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { expect, test } from 'vitest'
import { fonteDaBase } from '@/data/base/fonte'
import { reciboDeFerias, valoresCongeladosDasFerias } from '@/folha/ferias/recibo'

const servidor = await abrirServidorDosTestes()
const CAMINHO = `orgs/${AMBIENTE_DE_TESTE}/ferias/f1`
const FERIAS = { funcionarioId: 'ana', inicio: '2026-05-18', diasGozados: 20, diasAbono: 10, adiantar13: false }

function pagamento(salario: number, mais: object = {}) {
  const pedido = { ...FERIAS, inicioISO: FERIAS.inicio, dependentesIrrf: 0, mediaVariaveisCentavos: 0 }
  const descontos = [{ descricao: 'Plano', valorCentavos: 90_00 }]
  const recibo = reciboDeFerias({ ...pedido, remuneracaoBaseCentavos: salario, descontos }, fonteDaBase())
  const valores = { ...valoresCongeladosDasFerias(recibo, salario, 0), ...mais }
  return { status: 'Paga', pagoEm: '2026-05-15', valores }
}

const [PROGRAMADAS, PAGAS] = [{ status: 'Programada' }, pagamento(3000_00)]

test.each([
  ['paga as programadas', PROGRAMADAS, PAGAS, true],
  ['registra a ciência das pagas', PAGAS, { comunicadoEm: '2026-04-10' }, true],
  ['paga sem recibo', PROGRAMADAS, { status: 'Paga', pagoEm: '2026-05-15' }, false],
  ['paga um líquido que não fecha', PROGRAMADAS, pagamento(3000_00, { liquidoCentavos: 9000_00 }), false],
  ['paga o recibo de outros dias', { ...PROGRAMADAS, diasGozados: 15 }, PAGAS, false],
  ['paga de novo, com outro salário', PAGAS, pagamento(3500_00), false],
  ['paga as canceladas', { status: 'Cancelada' }, PAGAS, false],
  ['cancela as pagas', PAGAS, { status: 'Cancelada' }, false],
  ['muda os dias das pagas', PAGAS, { inicio: '2026-06-01' }, false],
])('o RH %s', async (_, antes, mudanca, aceita) => {
  await servidor.banco.semGatilhos().gravar(CAMINHO, { ...FERIAS, ...antes })
  const { banco } = await entrarNoTeste(servidor, 'RH')
  const resposta = await atualizarDocumento(documentoPorCaminho(banco, CAMINHO), mudanca).catch(({ code }) => code)
  expect(resposta).toBe(aceita ? undefined : 'permission-denied')
})
