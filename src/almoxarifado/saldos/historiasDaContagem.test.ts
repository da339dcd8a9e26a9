/*
 * Generates random stories of deliveries, counts, reversals and rewritten documents, and checks
 * that the computed balance ends equal to the shelf. `viver` keeps two accounts side by side:
 * `prateleira`, changed when material really moves, and `saldos`, changed by the real posting
 * functions when a document arrives. Documents may arrive late or describe something that never
 * happened, and the adjustment functions have to absorb both. Before comparing, the story delivers
 * what is pending, reverses what did not happen and corrects wrong quantities.
 */
import fc from 'fast-check'
import { expect, test } from 'vitest'
import type { ContagemDoAlmoxarifado, DocumentoDoAlmoxarifado, MovimentoDoAlmoxarifado } from '../tiposDoMaterial'
import { ajusteDaContagem, comOsAcertosDoEstorno, comOsAcertosDoTardio, eDeAntes } from './acertosDasContagens'
import { quandoFoi } from './documentosQueValem'
import { lancarNoEstoque, type SaldosNaMesa } from './lancarNoEstoque'
import { saldoNoLocalETamanho } from './saldo'

const DOCUMENTOS = ['entra', 'sai', 'sai mal escrito', 'entra sem ter havido', 'sai sem ter havido'] as const
/**
 * Repeated names weigh double: each step here has 2 chances in 14, against 1 in 14 for the others.
 */
const CONTAGENS = ['abre', 'abre', 'conta', 'conta', 'conclui', 'conclui'] as const
const passo = fc.record({
  passo: fc.constantFrom(...DOCUMENTOS, ...CONTAGENS, 'estorna o que não houve', 'escreve de novo', 'corrige'),
  quantidade: fc.integer({ min: 1, max: 4 }),
  qual: fc.nat({ max: 5 }),
  /** Quantos passos o documento espera pelo sinal. */
  espera: fc.oneof(fc.constant(0), fc.integer({ min: 1, max: 12 })),
})
type Passo = typeof passo extends fc.Arbitrary<infer P> ? P : never

const ITEM = { itemId: 'bota', tamanho: null }

/** O saldo no fim, com tudo entregue e estornado o que não houve, e o que está na prateleira. */
function viver(historia: readonly Passo[]): [saldo: number, prateleira: number] {
  const saldos: SaldosNaMesa = new Map()
  const movimentos: MovimentoDoAlmoxarifado[] = []
  const contagens: ContagemDoAlmoxarifado[] = []
  const abertas: { contado?: number; contadoEm?: string }[] = []
  const [houve, naoHouve, mal]: DocumentoDoAlmoxarifado[][] = [[], [], []]
  let aCaminho: { chega: number; mandar: () => void }[] = []
  let prateleira = 20
  // Times are compared as text, so they need the same number of whole digits: '1041' < '1041.5' <
  // '1042' holds, while '99' < '100' would not.
  let agora = 1000
  let quantos = 0
  const vida = () => ({ contagens, movimentos, jaContados: [], saldos })
  // The index wraps around the list: 5 in a list of 3 takes position 2. An empty list gives
  // undefined.
  const tirar = <T>(lista: T[], qual: number): T | undefined => lista.splice(qual % (lista.length || 1), 1)[0]
  const escrever = (documento: DocumentoDoAlmoxarifado) =>
    movimentos.push(...lancarNoEstoque(documento, saldos).movimentos)

  function andar(passos = 1) {
    agora += passos
    const chegam = aCaminho.filter(({ chega }) => chega <= agora)
    aCaminho = aCaminho.filter(({ chega }) => chega > agora)
    for (const { mandar } of chegam) mandar()
  }
  const comOsAcertos = (feito: DocumentoDoAlmoxarifado) => ({ ...feito, linhas: comOsAcertosDoTardio(feito, vida()) })
  function lancar(tipo: 'entrada' | 'saida' | 'ajuste', quantidade: number, lista: unknown[] = [], espera = 0) {
    const linhas = [{ ...ITEM, quantidade }]
    const documento = { id: `d${++quantos}`, tipo, localId: 'central', quando: String(agora), linhas }
    const mandar = () => {
      const feito = documento as unknown as DocumentoDoAlmoxarifado
      escrever(espera ? comOsAcertos(feito) : feito)
      // The document joins its list on arrival, so it cannot be reversed or rewritten while still
      // on its way.
      lista.push(feito)
    }
    if (espera) aCaminho.push({ chega: agora + espera, mandar })
    else mandar()
    return documento.id
  }
  // Drops `refaz`, which would otherwise date the reversal by the original delivery and not by its
  // own moment.
  function estornar({ refaz: _, ...documento }: DocumentoDoAlmoxarifado) {
    const quando = String(agora)
    const linhas = comOsAcertosDoEstorno(documento, quando, vida())
    escrever({ ...documento, id: `estorno_${documento.id}`, quando, linhas, estornaDocumentoId: documento.id })
  }
  function refazer(documento: DocumentoDoAlmoxarifado, { quantidade } = documento.linhas[0]!) {
    estornar(documento)
    // Half a step puts the new document after its reversal and before the next whole step; pending
    // documents may arrive in between.
    andar(0.5)
    const linhas = [{ ...ITEM, quantidade }]
    const denovo = { ...documento, id: `d${++quantos}`, quando: String(agora), refaz: undefined, linhas }
    const refeito = { ...denovo, refaz: { documentoId: documento.id, quando: quandoFoi(documento) } }
    // The old date is kept just when `eDeAntes` says so; the document then gets the adjustments of
    // a late one. Otherwise it is dated now.
    const feito = eDeAntes(refeito, vida()) ? refeito : denovo
    escrever(feito === refeito ? comOsAcertos(feito) : feito)
    houve!.push(feito)
  }
  function concluir({ contado, contadoEm }: (typeof abertas)[number]) {
    // Skips counts without a number and those counted no later than one already concluded, so
    // `contagens` stays in counting order.
    if (contado === undefined || !contadoEm || contagens.some(({ linhas }) => linhas[0]!.contadoEm! >= contadoEm))
      return
    const linha = { ...ITEM, nome: 'Bota', unidade: 'un', contado, contadoEm }
    const contagem = { id: `c${++quantos}`, localId: 'central', linhas: [linha] } as unknown as ContagemDoAlmoxarifado
    // The adjustment is worked out before the count joins `contagens`, so the count does not weigh
    // on its own difference.
    const id = lancar('ajuste', ajusteDaContagem(vida(), contagem, linha))
    contagens.push({ ...contagem, ajustes: [{ id, numero: id }] })
  }

  // Belongs to none of the lists, so the opening stock is never reversed or rewritten.
  lancar('entrada', prateleira)
  for (const { passo, quantidade, qual, espera } of historia) {
    andar()
    if (passo === 'entra') {
      prateleira += quantidade
      lancar('entrada', quantidade, houve, espera)
    } else if (passo === 'sai' && prateleira >= quantidade) {
      prateleira -= quantidade
      lancar('saida', quantidade, houve, espera)
    } else if (passo === 'sai mal escrito' && prateleira) {
      // One unit leaves the shelf while the document says 2 to 5; the later correction sets it to
      // 1.
      prateleira--
      lancar('saida', 1 + quantidade, mal, espera)
    } else if (passo === 'entra sem ter havido') lancar('entrada', quantidade, naoHouve, espera)
    else if (passo === 'sai sem ter havido') lancar('saida', quantidade, naoHouve, espera)
    else if (passo === 'abre') abertas.push({})
    else if (passo === 'conta' && abertas.length)
      Object.assign(abertas[qual % abertas.length]!, { contado: prateleira, contadoEm: String(agora) })
    else if (passo === 'conclui') concluir(tirar(abertas, qual) ?? {})
    else if (passo === 'estorna o que não houve' || passo === 'escreve de novo') {
      const documento = tirar(passo === 'escreve de novo' ? houve! : naoHouve!, qual)
      if (!documento) continue
      if (passo === 'escreve de novo') refazer(documento)
      else estornar(documento)
    } else if (passo === 'corrige' && mal!.length) refazer(tirar(mal!, qual)!, { ...ITEM, quantidade: 1 })
  }
  // The longest wait is 12 steps, so nothing is left on its way after this.
  andar(12)
  for (const documento of naoHouve!) {
    andar()
    estornar(documento)
  }
  for (const documento of mal!) {
    andar()
    refazer(documento, { ...ITEM, quantidade: 1 })
  }
  return [saldoNoLocalETamanho(saldos.get(ITEM.itemId), 'central', null).saldo, prateleira]
}

test('contagens, documentos que chegam tarde e estornos, por qualquer ordem: o saldo é o que está na prateleira', () => {
  fc.assert(
    fc.property(fc.array(passo, { minLength: 10, maxLength: 40, size: 'max' }), historia => {
      const [saldo, prateleira] = viver(historia)
      expect(saldo).toBe(prateleira)
    }),
    { numRuns: Number(process.env.HISTORIAS ?? 500) },
  )
})
