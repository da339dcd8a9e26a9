/*
 * Measures how two costs grow with the volume of data, each as a comparison between a large case
 * and a small one, with a limit on the value. The first reads what people hold, for 5,000 people
 * against 500, entirely in memory. The second records a delivery in an in-memory server, in an
 * organisation full of documents against an empty one. Both take their history from documentosDe,
 * and test data is built before comparar is called, so building it stays out of the compared
 * functions.
 */
import { comparar, type Medida, type Medir } from '@ferramentas/medidas/medida'
import { somarDias } from '@/data/calendario/dias'
import { abrirServidor } from '@/servidor'
import { montarAtor } from '@/sessao/permissoes/ator'
import { lancarDocumento, MesaDoEstoque } from '../servidor/mesaDoEstoque'
import type { DocumentoDoAlmoxarifado } from '../tiposDoMaterial'
import { fichaDeHoje, montarPosse, type PosseGuardada, possesDeHoje } from './posseGuardada'

/**
 * Fixed, so the result doesn't depend on the day of the run. The last generated document falls 630
 * days after the first, still before this day.
 */
const HOJE = '2026-01-01'
/**
 * With n from 0 to 7, n % 4 === 3 holds for 3 and 7: six deliveries and two returns per person.
 */
const ENTREGAS_POR_PESSOA = 8

/** Cada pessoa recebe botas e luvas ao longo de dois anos, e devolve parte. */
const documentosDe = (funcionarioId: string): DocumentoDoAlmoxarifado[] =>
  Array.from({ length: ENTREGAS_POR_PESSOA }, (_, n) => ({
    id: `${funcionarioId}-${n}`,
    numero: `${n}`,
    tipo: n % 4 === 3 ? 'devolucao' : 'saida',
    quando: `${somarDias('2024-01-01', n * 90)}T10:00:00.000-03:00`,
    localId: 'central',
    destino: { tipo: 'pessoa', funcionarioId, nome: funcionarioId },
    chaveIdempotencia: `${funcionarioId}-${n}`,
    linhas: ['bota', 'luva'].map(itemId => ({
      itemId,
      nome: itemId,
      categoria: 'epi',
      natureza: 'pessoal',
      tamanho: '40',
      quantidade: 1,
      vidaUtilDias: 180,
    })),
  }))

/**
 * Numbering restarts at p0 on every call, so separate groups repeat the same ids but share no
 * objects.
 */
const quadro = (quantos: number): PosseGuardada[] =>
  Array.from({ length: quantos }, (_, i) => {
    const id = `p${i}`
    return montarPosse(documentosDe(id), { tipo: 'pessoa', id }, HOJE)!
  })

/** O que as listas, os relatórios e as fichas de EPI fazem com o que o servidor guarda de cada um. */
function mostrar(guardadas: readonly PosseGuardada[]): void {
  possesDeHoje(guardadas, HOJE)
  for (const guardada of guardadas) fichaDeHoje(guardada, HOJE)
}

async function dezVezesMaisGente(): Promise<Medida> {
  const muita = quadro(5_000)
  // Dez empresas pequenas, uma de cada vez: a mesma, repetida, ficaria na memória do processador.
  const pequenas = Array.from({ length: 10 }, () => quadro(500))
  // Counts calls across rounds; the remainder walks groups 0 to 9 and then starts again at 0.
  let vez = 0
  const valor = await comparar(
    30,
    () => mostrar(muita),
    () => mostrar(pequenas[vez++ % pequenas.length]!),
  )
  // Ten times more people should cost about ten times more if the work grows linearly; 12 leaves
  // some slack above that.
  return { nome: 'o que 5.000 pessoas têm consigo, com as fichas de EPI ÷ 500', valor, limite: 12 }
}

const DOCUMENTOS_DE_DOIS_ANOS = 10_000

async function gravarDepoisDeDoisAnos(): Promise<Medida> {
  const { banco, fechar } = await abrirServidor({ porta: 0, memoria: true, registro: 'calado' })
  const semGatilhos = banco.semGatilhos()
  // Both organisations get the same item, so the history is what sets them apart.
  for (const ambiente of ['cheio', 'novo'])
    await semGatilhos.gravar(`orgs/${ambiente}/almox_itens/bota`, { nome: 'Bota', grade: [] })
  // 10,000 documents at 8 per person make 1,250 people, p0 to p1249. The count must stay divisible
  // by ENTREGAS_POR_PESSOA for the total to hold.
  const antigos = Array.from({ length: DOCUMENTOS_DE_DOIS_ANOS / ENTREGAS_POR_PESSOA }, (_, i) => documentosDe(`p${i}`))
  for (const daPessoa of antigos) {
    // One batch per person: 8 documents with 2 lines each, so 24 records.
    const lote = banco.lote()
    for (const { id, ...documento } of daPessoa) {
      lote.criar(`orgs/cheio/almox_documentos/${id}`, documento)
      for (const linha of documento.linhas)
        lote.criar(`orgs/cheio/almox_movimentos/${id}-${linha.itemId}`, { ...linha, quando: documento.quando })
    }
    await semGatilhos.escrever(lote)
  }
  // Shared by both organisations, so each delivery gets a new id and a new chaveIdempotencia, and
  // none repeats an earlier one.
  let feitos = 0
  const entregar = (orgId: string) => {
    const conta = { uid: 'u', email: null, tipo: 'pessoa', daEquipe: false, funcionarioId: null } as const
    const ator = montarAtor({ conta, orgId, perfil: { uid: 'u', nome: 'Ana', role: 'Admin', ativo: true }, grupos: [] })
    const id = `entrega-${++feitos}`
    // The delivery goes to p1, who has a history in cheio and none in novo.
    return semGatilhos.transacao(async t => {
      const mesa = new MesaDoEstoque(t, { banco, ator })
      await lancarDocumento(mesa, id, {
        tipo: 'saida',
        localId: 'central',
        chaveIdempotencia: id,
        localDestinoId: null,
        destino: { destino: { tipo: 'pessoa', funcionarioId: 'p1', nome: 'Ana' }, freelancer: false },
        motivo: null,
        observacao: null,
        fornecedorId: null,
        notaFiscal: null,
        orientacaoPor: null,
        linhas: [{ itemId: 'bota', tamanho: null, quantidade: 1 }],
      })
      // Runs after lancarDocumento and inside the same transaction, so the balances belong to the
      // same unit as the document.
      mesa.guardarSaldos()
    })
  }
  const valor = await comparar(
    101,
    () => entregar('cheio'),
    () => entregar('novo'),
  )
  await fechar()
  // A value near 1 means the old documents don't weigh on a new delivery; 1.2 tolerates up to a
  // fifth more.
  return { nome: 'gravar uma entrega com dois anos de documentos ÷ sem nenhum', valor, limite: 1.2 }
}

/**
 * Awaited one after the other, so the two measurements don't compete for the processor.
 */
export const medir: Medir = async () => [await dezVezesMaisGente(), await gravarDepoisDeDoisAnos()]
