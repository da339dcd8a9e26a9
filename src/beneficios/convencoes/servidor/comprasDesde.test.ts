/*
 * Calls the comprasDesde function through the client as two different users against the same
 * stored orders. It checks which orders are returned and how much of each one the user gets to
 * see. The second half depends on the orders written in the first.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { expect, test } from 'vitest'

const servidor = await abrirServidorDosTestes()
const gravar = (caminho: string, dados: object) => servidor.banco.mesclar(`orgs/${AMBIENTE_DE_TESTE}/${caminho}`, dados)
const comprasDesde = noServidor<typeof import('./comprasDesde.funcao')>('comprasDesde')
/**
 * Defaults describe an order that should be listed; resto comes last so a case can override one
 * field.
 */
const pedido = (id: string, empresaId: string, resto: object = {}) =>
  gravar(`beneficios_pedidos/${id}`, {
    empresaId,
    empresaNome: empresaId,
    competencia: '2026-06',
    beneficio: 'VR',
    estado: 'aprovado',
    totais: { totalCentavos: 450_00 },
    ...resto,
  })

test('quem muda a convenção sabe das compras de todas as empresas, e só vê o valor das que alcança', async () => {
  await pedido('a', 'e1')
  await pedido('b', 'e2')
  // This order and the next must stay out of the result: one by its state, the other by its month.
  await pedido('por-aprovar', 'e1', { estado: 'conferido' })
  await pedido('de-antes', 'e1', { competencia: '2026-05' })
  const compra = { competencia: '2026-06', beneficio: 'VR', estado: 'aprovado' }
  // With RH limited to e1, the order of e2 comes back without name or total.
  await gravar(`usuarios/${servidor.uids.RH}`, { permissoes: { empresasPermitidas: ['e1'] } })
  await entrarNoTeste(servidor, 'RH')
  expect(await comprasDesde({ mes: '2026-06' })).toEqual([
    { ...compra, empresaNome: 'e1', totalCentavos: 450_00 },
    compra,
  ])

  // The permission opens the function to Operacional but not the orders themselves, so both
  // purchases arrive in the short form.
  await gravar(`usuarios/${servidor.uids.Operacional}`, { permissoes: { acoes: { dpParametros: true } } })
  await entrarNoTeste(servidor, 'Operacional')
  expect(await comprasDesde({ mes: '2026-06' })).toEqual([compra, compra])
})
