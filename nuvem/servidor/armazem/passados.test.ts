/*
 * Runs the same cases on SQLite and PostgreSQL to check how a record's anteriores follow its
 * writes, whether they come through Banco or straight to armazem.gravar. The clock stands still at
 * 2026-12-05, so an undated change closes the old value on 2026-12-04, or on 2026-11-30 for a
 * field remembered by month. The tests of one engine share a store and stay apart by using
 * different orgs or record ids.
 */
import { afterAll, beforeAll, describe, expect, test, vi } from 'vitest'
import type { TabelaDeAcesso } from '../../comum/acesso'
import { SEMPRE } from '../../comum/anteriores'
import { novoId } from '../../comum/caminhos'
import type { DadosCrus } from '../../comum/valores'
import { Banco } from '../banco'
import { comCopias, refazerCopias } from './copias'
import { derivadosDe } from './derivados'
import { comHerancas } from './herancas'
import { comPassados } from './passados'
import type { Armazem } from './porta'
import { abrirPostgres } from './postgres'
import { abrirPostgresDeTeste, type PostgresDeTeste } from './postgresDeTeste'
import { abrirSqlite } from './sqlite'

const todos = { le: () => true, escreve: () => true }
/**
 * The quadro copies vinculo and remembers it on its own account, but knows nothing of pensao or
 * esocial.categoria. In rubricas, soComData makes an undated change count as a correction, which
 * leaves no past.
 */
const TABELA: TabelaDeAcesso<never> = {
  fichas: { ...todos, lembra: { porDia: { vinculo: null, 'esocial.categoria': null }, porMes: { pensao: 0 } } },
  quadro: {
    ...todos,
    lembra: { porDia: { vinculo: null } },
    copiaDe: { colecao: 'fichas', campos: ['nome', 'vinculo'] },
  },
  rubricas: { ...todos, lembra: { porMes: { natureza: null }, soComData: true } },
}

let postgres: PostgresDeTeste
beforeAll(async () => {
  postgres = await abrirPostgresDeTeste()
})
afterAll(() => postgres.parar())

// The stores are opened through functions because postgres is still unset when the cases are
// declared; it gets its value in beforeAll.
describe.each<[string, () => Promise<Armazem>]>([
  ['SQLite', async () => abrirSqlite({ arquivo: ':memory:', indices: {} })],
  ['PostgreSQL', async () => abrirPostgres({ url: await postgres.novoBanco(), indices: {} })],
])('em %s', (_, abrir) => {
  const { copias, herancas, lembradas } = derivadosDe(TABELA)
  let cru: Armazem
  let armazem: Armazem
  let banco: Banco
  beforeAll(async () => {
    // Only Date is faked: timers keep running, so waits inside the database drivers still end.
    vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-12-05T12:00:00-03:00') })
    // The bare store is kept so that tests can write behind the wrappers' back.
    cru = await abrir()
    armazem = comPassados(comCopias(comHerancas(cru, herancas), copias), lembradas)
    banco = new Banco(armazem)
  })
  afterAll(async () => {
    vi.useRealTimers()
    await cru.fechar()
  })

  test('todo caminho guarda o que o campo valia, e a cópia sabe só do que copia', async () => {
    await banco.gravar('orgs/a/fichas/ana', { nome: 'Ana', vinculo: 'CLT', esocial: { categoria: '103' } })
    // No date is given, so both changes count from today: categoria 103 ends on 2026-12-04, and
    // the missing pensao, kept by month, ends on 2026-11-30 as null.
    await banco.mesclar('orgs/a/fichas/ana', { esocial: { categoria: '101' }, pensao: 50_000 })
    await banco.atualizar('orgs/a/fichas/ana', { vinculo: 'PJ', valeDesde: '2026-12-02' })
    // A full overwrite that brings no anteriores must not erase them: passadoDepoisDe starts from
    // the record as it was before.
    await banco.gravar('orgs/a/fichas/ana', {
      nome: 'Ana Lima',
      vinculo: 'PJ',
      esocial: { categoria: '101' },
      pensao: 50_000,
    })
    expect(await banco.ler('orgs/a/fichas/ana')).toEqual({
      id: 'ana',
      nome: 'Ana Lima',
      vinculo: 'PJ',
      esocial: { categoria: '101' },
      pensao: 50_000,
      anteriores: [
        { campo: 'pensao', ate: '2026-11-30', valor: null },
        { campo: 'vinculo', ate: '2026-12-01', valor: 'CLT' },
        { campo: 'esocial.categoria', ate: '2026-12-04', valor: '103' },
      ],
    })
    const noQuadro = {
      id: 'ana',
      nome: 'Ana Lima',
      vinculo: 'PJ',
      anteriores: [{ campo: 'vinculo', ate: '2026-12-01', valor: 'CLT' }],
    }
    expect(await banco.ler('orgs/a/quadro/ana')).toEqual(noQuadro)

    // Deleted through the bare store, the copy is reborn with no earlier state of its own, so its
    // past has to come from the ficha.
    await new Banco(cru).apagar('orgs/a/quadro/ana')
    await new Banco(cru).gravar('orgs/a', { nome: 'A' })
    await refazerCopias(banco, copias)
    expect(await banco.ler('orgs/a/quadro/ana')).toEqual(noQuadro)
  })

  test('o que a correção e a data errada fazem, e quem só lembra com data', async () => {
    await banco.gravar('orgs/b/fichas/bia', { vinculo: 'CLT' })
    // SEMPRE says that PJ was right all along, so CLT leaves no trace.
    await banco.atualizar('orgs/b/fichas/bia', { vinculo: 'PJ', valeDesde: SEMPRE })
    expect(await banco.ler('orgs/b/fichas/bia')).toEqual({ id: 'bia', vinculo: 'PJ' })
    // conferirValeDesde throws while the writes are being sorted, before the store is asked to
    // write.
    await expect(banco.atualizar('orgs/b/fichas/bia', { vinculo: 'CLT', valeDesde: 'ontem' })).rejects.toThrow(
      'que dia',
    )

    // Feita no dia 30, sem sinal, e chegada no dia 5; a segunda, num aparelho que esteve anos atrasado.
    const chegar = (vinculo: string, dias: number) =>
      armazem.gravar({
        id: novoId(),
        escritas: [{ op: 'atualizar', caminho: 'orgs/b/fichas/bia', dados: { vinculo } }],
        esperouMs: dias * 86_400_000,
      })
    // Five days are under the 31-day limit, so the change counts from 2026-11-30 and PJ ends on
    // the 29th.
    await chegar('CLT', 5)
    expect(await banco.ler('orgs/b/fichas/bia')).toMatchObject({ anteriores: [{ ate: '2026-11-29', valor: 'PJ' }] })
    // 2,000 days are over the limit, so the wait is ignored and the change counts from today: CLT
    // ends on 2026-12-04.
    await chegar('Estágio', 2_000)
    expect(await banco.ler('orgs/b/fichas/bia')).toMatchObject({
      anteriores: [{ ate: '2026-11-29' }, { ate: '2026-12-04', valor: 'CLT' }],
    })

    await banco.gravar('orgs/b/rubricas/1', { natureza: '1000' })
    await banco.atualizar('orgs/b/rubricas/1', { natureza: '1001' })
    // The value 1000 was forgotten by the undated change before this one; only 1001, replaced with
    // a date, enters the past.
    await banco.atualizar('orgs/b/rubricas/1', { natureza: '1002', valeDesde: '2027-01-01' })
    expect(await banco.ler('orgs/b/rubricas/1')).toMatchObject({
      anteriores: [{ campo: 'natureza', ate: '2026-12-31', valor: '1001' }],
    })
  })

  // The columns are the case, the date and value sent, the value that stays and the expected past.
  // The colleague's Estágio counts from 2026-12-01. A write dated earlier changes only what came
  // before it: from 2026-11-10, CLT ends on the 9th, PJ on the 30th, and Estágio stays. One dated
  // 2026-12-03 is newer and wins.
  test.each([
    ['a correção do que se via', 'sempre', 'PJ', 'Estágio', [['2026-11-30', 'PJ']]],
    [
      'uma data anterior à do colega',
      '2026-11-10',
      'PJ',
      'Estágio',
      [
        ['2026-11-09', 'CLT'],
        ['2026-11-30', 'PJ'],
      ],
    ],
    ['a mesma mudança, de mais cedo', '2026-11-10', 'Estágio', 'Estágio', [['2026-11-09', 'CLT']]],
    [
      'uma data depois da do colega',
      '2026-12-03',
      'PJ',
      'PJ',
      [
        ['2026-11-30', 'CLT'],
        ['2026-12-02', 'Estágio'],
      ],
    ],
  ])('quem mudou sem ver a mudança de um colega não a apaga: %s', async (_, valeDesde, vinculo, ficou, passado) => {
    const id = novoId()
    const caminho = `orgs/d/fichas/${id}`
    await banco.gravar(caminho, { vinculo: 'CLT' })
    await banco.atualizar(caminho, { vinculo: 'Estágio', valeDesde: '2026-12-01' })
    // viu tells what the sender had on screen, CLT, and so reveals that Estágio was not seen.
    // Neither it nor valeDesde is stored in the record.
    await banco.atualizar(caminho, { vinculo, valeDesde, viu: [{ campo: 'vinculo', valor: 'CLT' }] })
    const anteriores = passado.map(([ate, valor]) => ({ campo: 'vinculo', ate, valor }))
    expect(await banco.ler(caminho)).toEqual({ id, vinculo: ficou, anteriores })
    expect(await banco.ler(`orgs/d/quadro/${id}`)).toEqual({ id, vinculo: ficou, anteriores })
  })

  // The undated nome joins the step of 2026-11-10, and Aprendiz, with another date, opens a second
  // one. The first step ends CLT on 2026-11-09 and replaces PJ, as no viu protects it; the second
  // ends Estágio on 2026-12-03.
  test('numa gravação só, cada valor vale do seu dia', async () => {
    const caminho = 'orgs/d/fichas/rui'
    await banco.gravar(caminho, { vinculo: 'CLT' })
    await banco.atualizar(caminho, { vinculo: 'PJ', valeDesde: '2026-12-04' })
    const mudar = (dados: DadosCrus) => ({ op: 'atualizar' as const, caminho, dados })
    const escritas = [
      mudar({ vinculo: 'Estágio', valeDesde: '2026-11-10' }),
      mudar({ nome: 'Rui' }),
      mudar({ vinculo: 'Aprendiz', valeDesde: '2026-12-04' }),
    ]
    await armazem.gravar({ id: novoId(), escritas })
    const anteriores = [
      { campo: 'vinculo', ate: '2026-11-09', valor: 'CLT' },
      { campo: 'vinculo', ate: '2026-12-03', valor: 'Estágio' },
    ]
    expect(await banco.ler(caminho)).toEqual({ id: 'rui', nome: 'Rui', vinculo: 'Aprendiz', anteriores })
    expect(await banco.ler('orgs/d/quadro/rui')).toEqual({ id: 'rui', nome: 'Rui', vinculo: 'Aprendiz', anteriores })
  })

  test('quem grava um campo não muda o passado de outro, ainda que diga como o via', async () => {
    const caminho = 'orgs/d/fichas/lia'
    await banco.gravar(caminho, { vinculo: 'CLT' })
    await banco.atualizar(caminho, { vinculo: 'PJ', valeDesde: '2026-12-01' })
    // vistosEm drops the vinculo seen, because this write does not set that field; otherwise
    // SEMPRE could rewrite its past.
    await banco.atualizar(caminho, { nome: 'Lia', valeDesde: SEMPRE, viu: [{ campo: 'vinculo', valor: 'CLT' }] })
    const anteriores = [{ campo: 'vinculo', ate: '2026-11-30', valor: 'CLT' }]
    expect(await banco.ler(caminho)).toEqual({ id: 'lia', nome: 'Lia', vinculo: 'PJ', anteriores })
  })

  test('a regra de gravação já vê o passado, e recusada não deixa nada', async () => {
    await banco.gravar('orgs/c/fichas/caio', { vinculo: 'CLT' })
    const escritas = [{ op: 'atualizar' as const, caminho: 'orgs/c/fichas/caio', dados: { vinculo: 'PJ' } }]
    const conferir = vi.fn(() => {
      throw new Error('sem direito')
    })
    await expect(armazem.gravar({ id: novoId(), escritas }, { conferir })).rejects.toThrow('sem direito')
    const anteriores = [{ campo: 'vinculo', ate: '2026-12-04', valor: 'CLT' }]
    // The list holds the ficha alone, although its copy in quadro would change as well.
    expect(conferir).toHaveBeenCalledWith([
      { ambiente: 'c', mudancas: [expect.objectContaining({ depois: { vinculo: 'PJ', anteriores } })] },
    ])
    // The error thrown by conferir undoes the whole write, the new past included.
    expect(await banco.ler('orgs/c/fichas/caio')).toEqual({ id: 'caio', vinculo: 'CLT' })
  })
})
