// @vitest-environment happy-dom
import { cleanup, render, screen } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { lerOrgIdAtual } from '@/sessao/ambiente'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import { AvisoDeRepetido } from './AvisoDeRepetido'

/**
 * The environment and its database are set up once for the whole file, and nothing here clears the
 * records between tests. That is why the later tests use other values, days and vehicles.
 */
const { servidor, pagina } = await entrarNoAmbienteDeTeste('Financeiro')
const banco = servidor.banco.semGatilhos()
const caminho = `orgs/${lerOrgIdAtual()}/abastecimentos`
afterEach(cleanup)

/**
 * Value follows litres at 600 cents each, so 41 L gives R$ 246,00. By default the fuelling was
 * paid out of pocket and is tied to the expense `gasto-<id>`; `mais` is spread last and can
 * override any of it.
 */
const feito = (id: string, em: string, km: number | null, litros: number, mais: object = {}) =>
  banco.gravar(`${caminho}/${id}`, {
    veiculoId: 'c1',
    em: `2026-06-${em}:00.000Z`,
    km,
    litros,
    valorCentavos: litros * 600,
    criadoPorNome: id,
    pagamento: 'proprio',
    despesaCampoId: `gasto-${id}`,
    ...mais,
  })

const AVULSA = { tipo: 'combustivel', porUid: 'ana', data: '2026-06-10', valorCentavos: 18_000 }
const gastar = (id: string, mais: object = {}) =>
  banco.gravar(`orgs/${lerOrgIdAtual()}/despesas_campo/${id}`, {
    ...AVULSA,
    porNome: 'Ana',
    situacao: 'aprovada',
    ...mais,
  })
const repetidos = async () => (await screen.findAllByRole('listitem')).map(({ textContent }) => textContent)

// Ana's own record is the one under approval. Ten minutes later at the same km is a repeat, and so
// is the next day's card payment 90 km on. Another vehicle, 400 km driven in four hours, 12 L
// instead of 40, a refused request and a fuelling with no request are all left out. Times are
// stored in UTC and shown three hours earlier: 12:10 reads 09:10.
test('quem aprova vê o abastecimento que parece repetido, e não o que é outro ou já não se paga', async () => {
  await feito('Ana', '10T12:00', 1000, 40)
  await feito('AnaDeNovo', '10T12:10', 1000, 41)
  await feito('BetoNoutroDia', '11T15:00', 1090, 40, { pagamento: 'cartao', despesaCampoId: null })
  await feito('NoutroCarro', '10T12:05', 1000, 40, { veiculoId: 'c2' })
  await feito('DepoisDeAndar', '10T16:00', 1400, 40)
  await feito('OutrosLitros', '11T12:00', 1100, 12)
  await feito('Recusado', '10T12:20', 1000, 40, { pedidoDeReembolso: { situacao: 'recusada' } })
  await feito('SemPedido', '10T12:30', 1000, 40, { despesaCampoId: null })
  render(
    <AuthProvider>
      <AvisoDeRepetido gasto={{ ...AVULSA, id: 'gasto-Ana', valorCentavos: 24_000 }} />
    </AuthProvider>,
  )
  expect(await repetidos()).toEqual([
    '10/06/2026 às 09:10 · 41 L · R$ 246,00, lançado por AnaDeNovo, que também espera reembolso',
    '11/06/2026 às 12:00 · 40 L · R$ 240,00, lançado por BetoNoutroDia, pago pela empresa',
  ])
})

// No fuelling is linked to 'esta', so matching goes by person, day and exact value. The day before
// and the day after count, four days later does not, and a single cent of difference is enough to
// exclude. 'da-frota' is approved too, but it belongs to the fuelling already listed and must not
// appear a second time.
test('a gasolina pedida só como despesa diz se a mesma pessoa já a tem na frota, ou noutra despesa', async () => {
  const dela = { criadoPorNome: 'Ana', participantes: ['ana'], valorCentavos: 18_000, despesaCampoId: 'da-frota' }
  await feito('na-frota', '09T20:00', 900, 30, dela)
  await feito('outro-valor', '10T12:00', 900, 30, { ...dela, valorCentavos: 18_001 })
  await feito('de-outra', '10T12:00', 900, 30, { ...dela, participantes: ['bia'] })
  await feito('noutro-dia', '14T12:00', 900, 30, dela)
  await gastar('da-frota')
  await gastar('avulsa', { data: '2026-06-11' })
  await gastar('recusada', { situacao: 'recusada' })
  await gastar('pedagio', { tipo: 'pedagio-estacionamento' })
  await gastar('esta', { situacao: 'pendente' })
  render(
    <AuthProvider>
      <AvisoDeRepetido gasto={{ ...AVULSA, id: 'esta' }} />
    </AuthProvider>,
  )
  // `findAllByRole` resolves as soon as one list item exists, so the expense line is awaited
  // first.
  await screen.findByText(/despesa de campo/)
  expect(await repetidos()).toEqual([
    '09/06/2026 às 17:00 · 30 L · R$ 180,00, lançado por Ana, que também espera reembolso',
    '11/06/2026 · despesa de campo · R$ 180,00, lançado por Ana, com o reembolso já aprovado',
  ])
})

// Marta's fuelling names Ana as a participant, so Ana's separate expense of 50 × 600 = 30000 cents
// is a possible double. 'do-outro' has the same day and value but is tied to vehicle c4, and Bia
// took no part.
test('o que quem cuida da frota lançou por outra pessoa diz também o que ela pediu só como despesa', async () => {
  await feito('Marta', '20T12:00', 2000, 50, { veiculoId: 'c3', participantes: ['marta', 'ana'] })
  await gastar('da-ana', { data: '2026-06-20', valorCentavos: 30_000 })
  // Noutro carro, no mesmo dia e pelo mesmo valor, é outro tanque.
  await feito('noutro', '20T13:00', 500, 50, { veiculoId: 'c4', participantes: ['ana'], despesaCampoId: 'do-outro' })
  await gastar('do-outro', { data: '2026-06-20', valorCentavos: 30_000 })
  await gastar('de-bia', { data: '2026-06-20', valorCentavos: 30_000, porUid: 'bia' })
  const daMarta = { ...AVULSA, id: 'gasto-Marta', porUid: 'marta', data: '2026-06-20', valorCentavos: 30_000 }
  render(
    <AuthProvider>
      <AvisoDeRepetido gasto={daMarta} />
    </AuthProvider>,
  )
  expect(await repetidos()).toEqual([
    '20/06/2026 · despesa de campo · R$ 300,00, lançado por Ana, com o reembolso já aprovado',
  ])
})

test('se não se pôde procurar outro igual, quem aprova ouve-o, em vez de o tomar por único', async () => {
  // Taken before the spy is installed, otherwise the mock would call itself; `bind` keeps the
  // receiver.
  const assinar = pagina.nuvem.assinar.bind(pagina.nuvem)
  vi.spyOn(pagina.nuvem, 'assinar').mockImplementation((consulta, assinante) => {
    if (!consulta.colecao.endsWith('/despesas_campo')) return assinar(consulta, assinante)
    // The failure is delivered in a microtask, after the subscriber has received its unsubscribe
    // function, as an asynchronous error would be.
    queueMicrotask(() => assinante.aoFalhar(new Error()))
    return () => {}
  })
  render(
    <AuthProvider>
      <AvisoDeRepetido gasto={{ ...AVULSA, porUid: 'bia', id: 'sem-resposta' }} />
    </AuthProvider>,
  )
  await screen.findByText('Não consegui procurar outro combustível igual a este.')
})
