/*
 * Runs the inheritance layer against SQLite and PostgreSQL with the same expectations, from single
 * writes to concurrent ones and the filling of old records. Each suite opens one raw store and
 * shares it among its tests, which keep apart by writing under different orgs. Writes through the
 * wrapped store gain the inherited field, while writes through the raw one skip it, which is how
 * the tests fabricate records from before an inheritance was declared. The notes left by the
 * filling stay in that shared store too, so a rule already noted there is not filled again.
 */
import { afterAll, beforeAll, describe, expect, onTestFinished, test, vi } from 'vitest'
import type { TabelaDeAcesso } from '../../comum/acesso'
import { novoId } from '../../comum/caminhos'
import { CAMPO_ID } from '../../comum/consulta'
import { dadosDemais } from '../../comum/escrita'
import { Banco } from '../banco'
import { diaDoNegocio } from '../fuso'
import { Abertos } from './abertos'
import { derivadosDe } from './derivados'
import { comHerancas, type Heranca, preencherHerancas } from './herancas'
import { comOutraGravacao } from './outraGravacao'
import type { Armazem, IndicesDeclarados } from './porta'
import { abrirPostgres } from './postgres'
import { abrirPostgresDeTeste, type PostgresDeTeste } from './postgresDeTeste'
import { abrirSqlite } from './sqlite'

const HERANCAS: Heranca[] = [{ para: 'papeis', campo: 'casaDaPessoa', de: 'fichas', por: 'fichaId', valor: 'casa' }]
const indices: IndicesDeclarados = { papeis: [['fichaId']] }

// A volta vem antes da viagem de que depende: a ordem em que as salas declaram não conta.
const DAS_VIAGENS: TabelaDeAcesso<never> = {
  voltas: {
    le: () => true,
    escreve: () => true,
    herda: [{ campo: 'casaDoCarro', de: 'viagens', por: 'viagemId', valor: 'casaDoCarro' }],
  },
  viagens: {
    le: () => true,
    escreve: () => true,
    herda: [
      { campo: 'casaDaPessoa', de: 'fichas', por: 'fichaId', valor: 'casa' },
      { campo: 'casaDoCarro', de: 'carros', por: 'carroId', valor: 'casa' },
    ],
  },
}

/**
 * Filled only in beforeAll, after the suites below are already declared. That is why the table
 * holds functions that open a store, not open stores: novoBanco must not be called earlier.
 */
let postgres: PostgresDeTeste
beforeAll(async () => {
  postgres = await abrirPostgresDeTeste()
})
afterAll(() => postgres.parar())

describe.each<[string, () => Promise<Armazem>]>([
  ['SQLite', async () => abrirSqlite({ arquivo: ':memory:', indices })],
  ['PostgreSQL', async () => abrirPostgres({ url: await postgres.novoBanco(), indices })],
])('em %s', (_, abrir) => {
  let cru: Armazem
  let armazem: Armazem
  let banco: Banco
  beforeAll(async () => {
    cru = await abrir()
    armazem = comHerancas(cru, HERANCAS)
    banco = new Banco(armazem)
  })
  afterAll(() => cru.fechar())

  // A missing casaDaPessoa becomes null because toEqual ignores undefined properties, and a record
  // that inherited nothing would otherwise go unnoticed.
  const casas = async (ambiente: string) => {
    const papeis = await banco.buscar<{ casaDaPessoa?: string }>(`orgs/${ambiente}/papeis`)
    return Object.fromEntries(papeis.map(({ id, casaDaPessoa }) => [id, casaDaPessoa ?? null]))
  }

  test('o registro traz a casa da pessoa, seja como for gravado, e não a que lhe derem', async () => {
    const fichas = 'orgs/a/fichas'
    const papeis = 'orgs/a/papeis'
    // The papel comes before its ficha in the batch on purpose: herdar takes owners from the
    // commit itself before asking the store, so the order of the writes does not matter.
    const juntos = banco.lote().gravar(`${papeis}/1`, { fichaId: 'ana' }).gravar(`${fichas}/ana`, { casa: 'norte' })
    await banco.escrever(juntos)
    await banco.gravar(`${fichas}/bia`, { nome: 'Bia' })
    await banco.criar(`${papeis}/2`, { fichaId: 'ana', casaDaPessoa: 'sul' })
    await banco.mesclar(`${papeis}/3`, { fichaId: 'bia', casaDaPessoa: 'sul' })
    expect(await casas('a')).toEqual({ 1: 'norte', 2: 'norte', 3: null })

    await banco.atualizar(`${papeis}/1`, { casaDaPessoa: 'sul' })
    await banco.atualizar(`${papeis}/3`, { fichaId: 'ana' })
    // Deleting an owner spreads nothing, since espalhar skips changes without a depois. The next
    // write to papel 2 finds no ficha and keeps the value it had, norte.
    await banco.apagar(`${fichas}/ana`)
    await banco.atualizar(`${papeis}/2`, { nota: 'a ficha já não existe' })
    expect(await casas('a')).toEqual({ 1: 'norte', 2: 'norte', 3: 'norte' })
  })

  test('quem muda de casa leva os registros no mesmo commit, e só os seus; confere-se só o que foi pedido', async () => {
    const fichas = 'orgs/b/fichas'
    const papeis = 'orgs/b/papeis'
    // Each papel is saved before its ficha exists, so it starts without a casa and receives norte
    // only when the ficha's own write spreads it.
    for (const id of ['ana', 'bia']) {
      await banco.gravar(`${papeis}/${id}`, { fichaId: id })
      await banco.gravar(`${fichas}/${id}`, { casa: 'norte' })
    }
    const mudados: string[][] = []
    const conferidos: string[] = []
    const parar = armazem.ouvir(({ mudancas }) => mudados.push(mudancas.map(m => `${m.colecao}/${m.id}`)))
    const escritas = [{ op: 'atualizar' as const, caminho: `${fichas}/ana`, dados: { casa: 'sul' } }]
    await armazem.gravar(
      { id: novoId(), escritas },
      { conferir: commits => void conferidos.push(...commits.flatMap(c => c.mudancas.map(m => m.colecao))) },
    )
    // The casa stays equal here, so mudouDeValor is false and the commit carries the ficha alone.
    await banco.atualizar(`${fichas}/bia`, { nome: 'Bia' })
    parar()
    expect(mudados).toEqual([['fichas/ana', 'papeis/ana'], ['fichas/bia']])
    expect(conferidos).toEqual(['fichas'])
    expect(await casas('b')).toEqual({ ana: 'sul', bia: 'norte' })
  })

  test('quem depende de dois registros segue os dois, e o que depende dele segue junto', async () => {
    const declaradas = derivadosDe(DAS_VIAGENS).herancas
    const frota = new Banco(comHerancas(cru, declaradas))
    const viagem = () => frota.ler('orgs/f/viagens/1')
    await frota.gravar('orgs/f/voltas/1', { viagemId: '1' })
    await frota.gravar('orgs/f/viagens/1', { fichaId: 'ana', carroId: 'gol' })
    // One commit changes both owners. The first inheritance brings the viagem into the commit, and
    // the second must then correct that same entry instead of adding another. The volta follows
    // only if its inheritance runs after those of viagens, once casaDoCarro has changed there.
    await frota.escrever(
      frota.lote().gravar('orgs/f/fichas/ana', { casa: 'norte' }).gravar('orgs/f/carros/gol', { casa: 'sul' }),
    )
    expect(await viagem()).toMatchObject({ casaDaPessoa: 'norte', casaDoCarro: 'sul' })
    expect(await frota.ler('orgs/f/voltas/1')).toMatchObject({ casaDoCarro: 'sul' })

    // preencherHerancas finds the environments by listing the documents of orgs, so without this
    // one the viagem rewritten below would not be visited.
    await new Banco(cru).gravar('orgs/f', { nome: 'F' })
    await new Banco(cru).gravar('orgs/f/viagens/1', { fichaId: 'ana', carroId: 'gol' })
    await preencherHerancas(frota, declaradas)
    expect(await viagem()).toMatchObject({ casaDaPessoa: 'norte', casaDoCarro: 'sul' })
  })

  test('a mudança vai com os dias de que vale, até onde se diz; e o que deixa de ter dono já não é de ninguém', async () => {
    // largaSemDono clears the field only when the record names no owner at all; an owner that is
    // named but not found still leaves the earlier value.
    const daCasa = { campo: 'casa', de: 'postos', valor: 'casa' }
    const postos = new Banco(
      comHerancas(cru, [
        { ...daCasa, para: 'turnos', por: 'postoId', noDiaDe: 'dia', ultimosDias: 10, largaSemDono: true },
        { ...daCasa, para: 'riscos', por: CAMPO_ID },
      ]),
    )
    const ha = (dias: number) => diaDoNegocio(Date.now() - dias * 86_400_000)
    const casas = async () =>
      (await postos.buscar<{ casa?: string }>('orgs/h/turnos')).map(({ id, casa = null }) => [id, casa])
    const eraDoNorteAte = (dias: number) => ({
      casa: 'sul',
      anteriores: [{ campo: 'casa', ate: ha(dias), valor: 'norte' }],
    })

    await postos.gravar<string>('orgs/h/postos/p', { casa: 'norte' })
    await postos.gravar('orgs/h/riscos/p', { grau: 1 })
    for (const dias of [2, 8, 30]) await postos.gravar<string>(`orgs/h/turnos/${dias}`, { postoId: 'p', dia: ha(dias) })
    // Only turnos from the last 10 days are fetched, so 30 is left alone. Day 2 falls after the
    // change of 5 days ago and becomes sul; day 8 falls before it and stays norte. The risco has
    // no day to look at and takes the current value.
    await postos.gravar('orgs/h/postos/p', eraDoNorteAte(5))
    expect(await postos.ler('orgs/h/riscos/p')).toMatchObject({ casa: 'sul' })
    expect(await casas()).toEqual([
      ['2', 'sul'],
      ['30', 'norte'],
      ['8', 'norte'],
    ])
    // The casa is still sul and only its past differs, which is enough to spread again when
    // noDiaDe is set. Turno 8 now falls after the change and becomes sul, while 30 remains norte
    // because it is outside the window, not because of its date.
    await postos.gravar('orgs/h/postos/p', eraDoNorteAte(40))
    await postos.atualizar('orgs/h/turnos/2', { postoId: '' })
    expect(await casas()).toEqual([
      ['2', null],
      ['30', 'norte'],
      ['8', 'sul'],
    ])
  })

  test('quem muda de casa leva todos os registros, por mais que pesem, também na gravação de uma pessoa', async () => {
    await banco.gravar('orgs/g/papeis/1', { fichaId: 'ana' })
    // Makes any query counted through Abertos fail as too much data. The write passes only because
    // espalhar asks with semLimite.
    const cheio = vi.spyOn(Abertos.prototype, 'consultar').mockImplementation(() => {
      throw dadosDemais()
    })
    onTestFinished(() => cheio.mockRestore())
    const mudar = { op: 'gravar' as const, caminho: 'orgs/g/fichas/ana', dados: { casa: 'sul' } }
    await armazem.gravar({ id: novoId(), escritas: [mudar] }, { limitada: true })
    expect(await casas('g')).toEqual({ 1: 'sul' })
  })

  test('a mudança de casa que é recusada nem procura os registros da pessoa', async () => {
    const procuradas: string[] = []
    const vigiado = comOutraGravacao(cru, (gravacao, opcoes) =>
      cru.gravar(gravacao, {
        ...opcoes,
        *completar(commits) {
          const perguntas = opcoes!.completar!(commits)
          let passo = perguntas.next()
          // Relays the inner generator by hand, noting each question before passing it on and
          // feeding the rows back. The final value must be returned too, as it holds the completed
          // changes.
          for (; !passo.done; passo = perguntas.next(yield passo.value)) procuradas.push(passo.value.colecao)
          return passo.value
        },
      }),
    )
    const escritas = [{ op: 'mesclar' as const, caminho: 'orgs/e/fichas/ana', dados: { casa: 'sul' } }]
    const conferir = () => {
      throw new Error('sem direito')
    }
    const gravada = comHerancas(vigiado, HERANCAS).gravar({ id: novoId(), escritas }, { conferir })
    await expect(gravada).rejects.toThrow('sem direito')
    expect(procuradas).toEqual([])
  })

  test('um papel gravado enquanto a pessoa muda de casa nunca fica na antiga', async () => {
    const fichas = 'orgs/c/fichas'
    const papeis = 'orgs/c/papeis'
    await banco.gravar(`${fichas}/ana`, { casa: '0' })
    await Promise.all(
      Array.from({ length: 20 }, (_, n) => [
        banco.gravar(`${papeis}/${n}`, { fichaId: 'ana' }),
        banco.atualizar(`${fichas}/ana`, { casa: String(n) }),
      ]).flat(),
    )
    // Which of the 20 updates lands last is not fixed, so the expected casa is read back.
    // Comparing sets demands a single value across all the papéis, and a null would also fail.
    const ficha = await banco.ler<{ casa: string }>(`${fichas}/ana`)
    expect(new Set(Object.values(await casas('c')))).toEqual(new Set([ficha!.casa]))
  })

  test('o que já estava guardado ganha a casa uma vez, na partida', async () => {
    const antigo = new Banco(cru)
    await antigo.gravar('orgs/d', { nome: 'D' })
    await antigo.gravar('orgs/d/fichas/ana', { casa: 'norte' })
    await antigo.gravar('orgs/d/papeis/1', { fichaId: 'ana', nota: 'x' })
    await preencherHerancas(banco, HERANCAS)
    expect(await banco.ler('orgs/d/papeis/1')).toEqual({ id: '1', fichaId: 'ana', nota: 'x', casaDaPessoa: 'norte' })
    // Written raw after the note for papeis was saved. The second filling finds the same rule and
    // stops there, so this record stays without a casa.
    await antigo.gravar('orgs/d/papeis/2', { fichaId: 'ana' })
    await preencherHerancas(banco, HERANCAS)
    expect(await casas('d')).toEqual({ 1: 'norte', 2: null })
  })
})
