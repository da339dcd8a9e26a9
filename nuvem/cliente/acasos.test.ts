/*
 * Plays random lists of steps on client pages against one server that keeps its data on disk, then
 * compares what each page last showed with what the server holds. Several `Historia` objects run
 * at once, kept apart by the prefix of their ids and by the field `caso`. Each goes through
 * `comecar`, then `dar` once per step, then `terminar`, which does the checking. The server itself
 * may restart while the steps are under way, so the shared `servidor` variable changes during a
 * run.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import fc from 'fast-check'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { abrirServidor } from '@/servidor'
import { type ConsultaCrua, responder } from '../comum/consulta'
import { Lote as LoteDoServidor } from '../servidor/banco'
import { abrirServidorDeTeste, SENHA_DE_TESTE } from '../servidor/paraTestes'
import type { Servidor } from '../servidor/servidor'
import {
  colecaoPorCaminho,
  consulta,
  documentoPorCaminho,
  type Lote,
  limitar,
  novoLote,
  onde,
  ordenarPor,
  ouvir,
  somar,
  unirNaLista,
} from './banco'
import { type AparelhoDeTeste, novoAparelho, PaginaDeTeste } from './paraTestes'
import type { Consulta, RetratoDaConsulta } from './referencias'
import { esperar } from './tarefas'
import { transacao } from './transacao'

/**
 * Histórias ao acaso: páginas que gravam, caem no meio de um envio, recarregam e voltam, e um servidor que reinicia. No
 * fim, toda página mostra o que o servidor tem, e toda escrita aceita entrou uma vez. ACASOS=500 faz uma noite delas.
 */
const RODADAS = Number(process.env.ACASOS ?? 200) / 10
/**
 * The same 10 by which ACASOS is divided above: 200 gives 20 runs of 10 histories each.
 */
const HISTORIAS_JUNTAS = 10
const PAGINAS = 3
const CONTADORES = 2
const FICHAS = 4

const pasta = mkdtempSync(join(tmpdir(), 'acasos-'))
let servidor: Servidor
let porta: number
let sessao: string

beforeAll(async () => {
  const primeiro = await abrirServidorDeTeste({ memoria: false, dados: pasta })
  // Kept for the restart: open pages go on calling the address they were given.
  porta = Number(new URL(primeiro.endereco).port)
  servidor = primeiro
  const aparelho = novoAparelho()
  const pagina = new PaginaDeTeste(servidor.endereco, { aparelho })
  await pagina.nuvem.autenticacao.entrar(primeiro.emailDe('Admin'), SENHA_DE_TESTE)
  // One login serves all: each history puts this session straight into its new devices.
  sessao = aparelho.guardados.aparelho.getItem('nuvem:sessao')!
  await pagina.fechar()
})
afterAll(async () => {
  await servidor.fechar()
  rmSync(pasta, { recursive: true, force: true })
})

/**
 * Same port and same folder, so the pages find the server again and the server finds what it had
 * written.
 */
async function reiniciarServidor(): Promise<void> {
  await servidor.fechar()
  servidor = await abrirServidor({ porta, dados: pasta, registro: 'calado' })
}

type Passo =
  | { faz: 'contar' | 'contarJunto' | 'contarEmTransacao'; pagina: number; qual: number }
  | { faz: 'gravar' | 'mesclar' | 'criar' | 'apagar' | 'atualizar'; pagina: number; qual: number; valor: number }
  | { faz: 'cortar' | 'semRede' | 'voltarRede' | 'recarregar'; pagina: number }
  | { faz: 'esperar'; ms: number }

/**
 * `fc.nat` includes its limit, hence the minus one: pages 0, 1 and 2.
 */
const pagina = fc.nat(PAGINAS - 1)
/**
 * The weights add up to 19, so counting and changing records take 6 parts each, waiting 4 and
 * network trouble 3. 'contar' appears twice to come up as often as the other two together.
 */
const passo: fc.Arbitrary<Passo> = fc.oneof(
  {
    weight: 6,
    arbitrary: fc.record({
      faz: fc.constantFrom('contar', 'contar', 'contarJunto', 'contarEmTransacao'),
      pagina,
      qual: fc.nat(CONTADORES - 1),
    }),
  },
  {
    weight: 6,
    arbitrary: fc.record({
      faz: fc.constantFrom('gravar', 'mesclar', 'criar', 'apagar', 'atualizar'),
      pagina,
      qual: fc.nat(FICHAS - 1),
      valor: fc.nat(9),
    }),
  },
  {
    weight: 3,
    arbitrary: fc.record({ faz: fc.constantFrom('cortar', 'semRede', 'voltarRede', 'recarregar'), pagina }),
  },
  { weight: 4, arbitrary: fc.record({ faz: fc.constant('esperar'), ms: fc.nat(12) }) },
)

interface Tela {
  consulta: Consulta
  ultimo?: RetratoDaConsulta
}

let historias = 0

/** Cada leitura passa por todas: as que já acabaram fariam as seguintes cada vez mais lentas. */
async function apagarAsQueAcabaram(): Promise<void> {
  // Only ids with a history's prefix, like "h12-c0", are erased. It can't tell a finished history
  // from a running one, so it may be called only when all of the run have ended.
  const lote = new LoteDoServidor()
  for (const { id } of await servidor.banco.buscar('orgs/alfa/grupos'))
    if (/^h\d+-/.test(id)) lote.apagar(`orgs/alfa/grupos/${id}`)
  await servidor.banco.semGatilhos().escrever(lote)
}

/** Uma história com os seus próprios registros, para que várias andem juntas no mesmo servidor. */
class Historia {
  /**
   * The counter is never reset, so a second run starts at h11 and doesn't meet the records of the
   * first.
   */
  private readonly caso = `h${++historias}`
  private readonly paginas: PaginaDeTeste[]
  private readonly telas: Tela[][] = []
  private readonly deixadas: Promise<unknown>[] = []
  /**
   * `certas` must all be on the server at the end, and so must `aceitas`; `recusadas` must not. A
   * transaction cut halfway goes into none of them, as either outcome is right.
   */
  private readonly marcas = { certas: new Set<string>(), aceitas: new Set<string>(), recusadas: new Set<string>() }
  private passos = 0

  constructor() {
    const aparelhos: AparelhoDeTeste[] = [novoAparelho(), novoAparelho()]
    for (const { guardados } of aparelhos) guardados.aparelho.setItem('nuvem:sessao', sessao)
    // A última é outra aba do primeiro aparelho.
    this.paginas = [0, 1, 0].map(a => new PaginaDeTeste(servidor.endereco, { aparelho: aparelhos[a]! }))
    for (let p = 0; p < PAGINAS; p++) this.abrirTelas(p)
  }

  private doc(p: number, id: string) {
    return documentoPorCaminho(this.paginas[p]!.banco, 'orgs', 'alfa', 'grupos', `${this.caso}-${id}`)
  }

  /**
   * Three views of the same records: all of them, a filter in descending order, and the first
   * three by value. Reloading a page calls this again and replaces its entry, so the final check
   * looks only at the newest listeners.
   */
  private abrirTelas(p: number): void {
    const todos = consulta(
      colecaoPorCaminho(this.paginas[p]!.banco, 'orgs', 'alfa', 'grupos'),
      onde('caso', '==', this.caso),
    )
    this.telas[p] = [
      todos,
      consulta(todos, onde('valor', '>=', 3), ordenarPor('valor', 'desc')),
      consulta(todos, ordenarPor('valor'), limitar(3)),
    ].map(c => {
      const tela: Tela = { consulta: c }
      ouvir(c, (retrato: RetratoDaConsulta) => {
        tela.ultimo = retrato
      })
      return tela
    })
  }

  async comecar(): Promise<void> {
    // The counters exist before any step: the transactions read them without allowing for their
    // absence, and so does the final check.
    const lote = novoLote(this.paginas[0]!.banco)
    for (let c = 0; c < CONTADORES; c++) lote.gravar(this.doc(0, `c${c}`), { caso: this.caso, valor: 0, quem: [] })
    await lote.confirmar()
  }

  async dar(p: Passo): Promise<void> {
    this.passos++
    if (p.faz === 'esperar') return esperar(p.ms)
    const pag = this.paginas[p.pagina]!
    switch (p.faz) {
      case 'cortar':
      case 'semRede':
      case 'voltarRede':
        return pag[p.faz]()
      case 'recarregar':
        await pag.recarregar()
        return this.abrirTelas(p.pagina)
      case 'contar':
      case 'contarJunto': {
        // Made once per step, so in 'contarJunto' both counters receive the same mark, within a
        // single batch.
        const mais = this.mais(p.pagina)
        const lote = this.loteComSinais(p.pagina)
        for (let c = 0; c < CONTADORES; c++)
          if (p.faz === 'contarJunto' || c === p.qual) lote.atualizar(this.doc(p.pagina, `c${c}`), mais)
        // Not awaited: the next step may cut the network or reload the page with this write still
        // on its way.
        this.deixadas.push(lote.confirmar())
        return
      }
      case 'contarEmTransacao':
        return this.contarEmTransacao(p.pagina, p.qual)
      default:
        return this.mexer(p.faz, p.pagina, p.qual, p.valor)
    }
  }

  private mais(p: number) {
    // The zeros make text order match step order: "0-0009" comes before "0-0010", while "0-9"
    // would come after "0-10". The check of the counters sorts these marks as text.
    const marca = `${p}-${String(this.passos).padStart(4, '0')}`
    this.marcas.certas.add(marca)
    return { valor: somar(1), quem: unirNaLista(marca) }
  }

  /** Deixa dois sinais no que grava: no fim, ou estão os dois no servidor, ou nenhum. */
  private loteComSinais(p: number): Lote {
    const { banco } = this.paginas[p]!
    const passo = this.passos
    const lote = novoLote(banco)
    // They carry `historia` and not `caso`, so the queries on the screens don't pick them up. The
    // step number in the id keeps each pair apart from the others.
    for (const sinalDe of ['frente', 'atras'])
      lote.criar(this.doc(p, `${sinalDe}${passo}`), { sinalDe, passo, historia: this.caso })
    return lote
  }

  private contarEmTransacao(p: number, qual: number): void {
    // The "t" keeps these marks out of the order check, which takes only those starting with the
    // page number and a hyphen.
    const marca = `t${p}-${this.passos}`
    const ref = this.doc(p, `c${qual}`)
    // Writes back whole values computed from what it read, unlike `mais`: if another write slipped
    // in between unnoticed, its mark would vanish from `quem`.
    const feita = transacao(this.paginas[p]!.banco, async t => {
      const { valor, quem } = (await t.get(ref)).data<{ valor: number; quem: string[] }>()!
      t.update(ref, { valor: valor + 1, quem: [...quem, marca] })
    })
    feita.then(
      () => this.marcas.aceitas.add(marca),
      // Cortada no meio, pode ter entrado; recusada pelo servidor, não.
      erro => ['unavailable', 'cancelled'].includes(erro.code) || this.marcas.recusadas.add(marca),
    )
  }

  private mexer(faz: 'gravar' | 'mesclar' | 'criar' | 'apagar' | 'atualizar', p: number, qual: number, valor: number) {
    const ref = this.doc(p, `f${qual}`)
    // The field's name follows the value: after a 3 and then a 7 on the same record, the presence
    // of `campo3` tells a merge from a replacement.
    const dados = { caso: this.caso, valor, [`campo${valor}`]: this.passos }
    const lote = this.loteComSinais(p)
    // A table of functions, so that only the chosen operation is added to the batch.
    const gravar = {
      gravar: () => lote.gravar(ref, dados),
      mesclar: () => lote.gravar(ref, dados, { merge: true }),
      criar: () => lote.criar(ref, dados),
      atualizar: () => lote.atualizar(ref, dados),
      apagar: () => lote.apagar(ref),
    }[faz]
    // A refusal is an acceptable end here, such as creating a record that already exists. What
    // matters is checked later: the screens agree with the server, and the signals come in pairs.
    gravar()
      .confirmar()
      .catch(() => {})
  }

  async terminar(): Promise<void> {
    // The order counts: first the network, or pending writes would have no way out; then the
    // queues; and only then the comparisons, since they take the server's content as the truth.
    // The screens are tried again and again, because news reaches them with some delay.
    for (const p of this.paginas) p.voltarRede()
    await Promise.all(this.paginas.map(p => p.nuvem.nucleo.fila.assentar()))
    await vi.waitFor(() => this.conferirTelas(), { interval: 20 })
    await this.conferirContadores()
    await vi.waitFor(() => this.conferirSeguintes(), { interval: 50 })
    await Promise.all(this.paginas.map(p => p.fechar()))
  }

  private async conferirTelas(): Promise<void> {
    const docs = (await servidor.banco.buscar('orgs/alfa/grupos', { filtros: [['caso', '==', this.caso]] })).map(
      ({ id, ...dados }) => ({ id, dados }),
    )
    for (const [p, telas] of this.telas.entries())
      for (const { consulta: c, ultimo } of telas) {
        // A listener that has received nothing yet gives `undefined`, which fails the comparison
        // and leads to another try.
        const mostra = ultimo?.docs.map(d => ({ id: d.id, dados: d.data() }))
        expect(mostra, `página ${p}, ${JSON.stringify(c.crua)}`).toEqual(responder(c.crua as ConsultaCrua, docs))
      }
  }

  private async conferirSeguintes(): Promise<void> {
    const sinais = await servidor.banco.buscar<{ sinalDe: string; passo: number }>('orgs/alfa/grupos', {
      filtros: [['historia', '==', this.caso]],
    })
    // Sorted by number, so only a missing partner makes a difference: [3, 5] against [3] means
    // that step 5 went in by half.
    const passosDe = (qual: string) =>
      sinais.flatMap(({ sinalDe, passo }) => (sinalDe === qual ? [passo] : [])).sort((a, b) => a - b)
    expect(passosDe('atras'), 'o que foi com cada escrita').toEqual(passosDe('frente'))
  }

  private async conferirContadores(): Promise<void> {
    const vistas = new Set<string>()
    for (let c = 0; c < CONTADORES; c++) {
      const { valor, quem } = (await servidor.banco.ler<{ valor: number; quem: string[] }>(
        `orgs/alfa/grupos/${this.caso}-c${c}`,
      ))!
      // Each accepted count adds 1 to `valor` and one mark to `quem`: three of them give 3 and
      // three marks. A sum that went in twice for the same mark would give 4 against 3.
      expect(valor, 'cada escrita conta uma vez').toBe(quem.length)
      expect(new Set(quem).size).toBe(quem.length)
      for (const marca of quem) vistas.add(marca)
      for (let p = 0; p < PAGINAS; p++) {
        // Writes from one page must arrive in the order they were made, though those of other
        // pages may fall between them.
        const daPagina = quem.filter(m => m.startsWith(`${p}-`))
        expect(daPagina, `a ordem da página ${p}`).toEqual([...daPagina].sort())
      }
    }
    // The marks of all counters are gathered first, because each one may be in either of them.
    for (const marca of [...this.marcas.certas, ...this.marcas.aceitas]) expect(vistas).toContain(marca)
    for (const marca of this.marcas.recusadas) expect(vistas).not.toContain(marca)
  }
}

test('qualquer ordem dos acontecimentos termina com todos vendo o mesmo', { timeout: 600_000 }, async () => {
  const roteiro = fc.array(passo, { minLength: 10, maxLength: 40 })
  // It stops at the first failure without looking for a smaller example: the outcome also depends
  // on timing, which the same steps don't reproduce.
  await fc.assert(
    fc.asyncProperty(
      fc.array(roteiro, { minLength: HISTORIAS_JUNTAS, maxLength: HISTORIAS_JUNTAS }),
      fc.option(fc.nat(30), { freq: 3 }),
      async (roteiros, reinicio) => {
        const juntas = roteiros.map(() => new Historia())
        await Promise.all(juntas.map(h => h.comecar()))
        // Within a history the steps follow one another; the histories and the restart overlap.
        // `reinicio` is compared with null because 0 is a valid delay. The checks start only after
        // the restart has finished too.
        await Promise.all([
          ...juntas.map(async (historia, i) => {
            for (const p of roteiros[i]!) await historia.dar(p)
          }),
          reinicio !== null && esperar(reinicio).then(reiniciarServidor),
        ])
        await Promise.all(juntas.map(h => h.terminar()))
        await apagarAsQueAcabaram()
      },
    ),
    { numRuns: RODADAS, endOnFailure: true },
  )
})
