/*
 * Measures how two heavy tasks grow with size: importing a bank return and building the list of
 * diárias to pay. Each is run with 5,000 items and with 500, and the ratio is held against a limit
 * of 12. Ten times the items should cost about ten times as much if the work is linear, whereas
 * quadratic work would come near a hundred. The data is built before the timed functions are
 * handed over, so its cost stays out of the comparison.
 */
import { DIA_DAS_MEDIDAS as hoje } from '@ferramentas/medidas/empresaGrande'
import { comparar, type Medir } from '@ferramentas/medidas/medida'
import type { Prestador } from '@/cadastro/prestador'
import { somarDias } from '@/data/calendario/dias'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { indexarPresencasPorEvento } from '../noite/contasDaNoite'
import { filaDasDiarias } from '../pagar/filaDasDiarias'
import { remessaNova } from '../pagar/remessaNova'
import type { Evento } from '../tipos'
import type { PresencaDeEvento, RemessaDeEvento } from '../tiposDaNoite'
import { importarRetorno } from './conciliar'
import { lerRetornoCnab240 } from './lerRetornoCnab240'
import { retornoDoBanco } from './paraTestes'

const CONTA = { nomeEmpresa: 'Grupo', cnpj: '11222333000181', bancoCodigo: '341', agencia: '0412', conta: '20931' }
const REMESSAS_DE_DOIS_ANOS = 104
const DIARIAS_POR_REMESSA = 200
const PESSOAS_POR_NOITE = 50

const diaria = (id: string, eventoId: string, data: string) =>
  ({
    id,
    eventoId,
    data,
    localNome: 'Arena',
    prestadorId: `p-${id}`,
    prestadorNome: `Pessoa ${id}`,
    funcao: 'Copa',
    diariaCentavos: 15_000,
    entradaEm: `${data}T23:00:00.000Z`,
    saidaEm: `${somarDias(data, 1)}T08:00:00.000Z`,
    pagamento: 'em_remessa',
  }) as PresencaDeEvento

/**
 * Makes a remessa through the real generator, so the file content and the record agree. The ids
 * derive from nsa, as in 'r7' and 'r7-0', and two calls with the same nsa would collide in the
 * maps.
 */
function remessaDe(nsa: number, quantas: number) {
  const id = `r${nsa}`
  const presencas = Array.from({ length: quantas }, (_, i) => ({
    ...diaria(`${id}-${i}`, 'n', somarDias(hoje, -nsa)),
    remessaId: id,
  }))
  const { arquivo, remessa } = remessaNova({
    conta: CONTA,
    nsa,
    dataPagamento: hoje,
    presencas,
    pagamentos: presencas.map(p => ({
      id: p.id,
      nome: p.prestadorNome,
      cpf: '52998224725',
      chavePix: `${p.id}@casa.example`,
      pixTipo: 'email',
      valorCentavos: 15_000,
      referencia: 'ARENA',
    })),
  })
  return { presencas, conteudo: arquivo.conteudo, remessa: { ...remessa, id, eventoId: null, eventoNome: '' } }
}

/**
 * Numbers run from 2 to 105, leaving 1 for the new remessa. That makes 20,800 old diárias, the
 * same background for both sizes.
 */
const deDoisAnos = () => Array.from({ length: REMESSAS_DE_DOIS_ANOS }, (_, i) => remessaDe(i + 2, DIARIAS_POR_REMESSA))

function retornoDe(quantos: number, antigas: ReturnType<typeof deDoisAnos>) {
  const nova = remessaDe(1, quantos)
  const todas = [nova, ...antigas]
  const conteudo = retornoDoBanco(
    nova.conteudo,
    nova.presencas.map((_, i) => (i % 10 ? '00' : 'AL')),
  )
  const remessas = mapaPorId<RemessaDeEvento>(todas.map(({ remessa }) => remessa))
  const presencas = mapaPorId(todas.flatMap(uma => uma.presencas))
  // Reading the file and reconciling it are both inside the measured function; everything above is
  // prepared once.
  return () => {
    const { pagos } = importarRetorno({
      arquivo: lerRetornoCnab240(conteudo),
      nomeArquivo: 'R.RET',
      agora: `${hoje}T12:00:00.000Z`,
      remessas,
      presencas,
    })
    // Stops a fast but wrong import from passing as a good result: 5,000 must give 4,500 paid, and
    // 500 must give 450. The size has to be a multiple of ten.
    if (pagos.length !== quantos * 0.9) throw new Error(`O retorno pagou ${pagos.length} de ${quantos}.`)
  }
}

const SEM_REMESSAS = new Map<string, RemessaDeEvento>()

/**
 * The size must be a multiple of 50: 5,000 gives 100 nights and 500 gives 10. Dates repeat after
 * 30 days, so the larger list has more nights per day, not a longer period.
 */
function filaDe(quantas: number) {
  const eventos = Array.from(
    { length: quantas / PESSOAS_POR_NOITE },
    (_, i) =>
      ({
        id: `n${i}`,
        localNome: 'Arena',
        data: somarDias(hoje, -(i % 30)),
        status: 'Encerrado',
        escalados: [],
        vagas: [{ funcao: 'Copa', quantidade: PESSOAS_POR_NOITE, diariaCentavos: 16_000 }],
      }) as unknown as Evento,
  )
  const presencas = eventos.flatMap(({ id, data }) =>
    Array.from({ length: PESSOAS_POR_NOITE }, (_, i) => diaria(`${id}-${i}`, id, data)),
  )
  const prestadores = presencas.map(p => ({ id: p.prestadorId, nome: p.prestadorNome, pixChave: 'a@b.example' }))
  const fichas = mapaPorId(prestadores as Prestador[])
  const presencasIdx = indexarPresencasPorEvento(presencas)
  return () => void filaDasDiarias({ eventos, presencasIdx, fichas, remessas: SEM_REMESSAS })
}

/** Sempre a mesma lista pequena ficaria na memória do processador, e nenhuma tela a encontra assim. */
function umaDeCada(listas: (() => void)[]) {
  let vez = 0
  // Takes the lists in turn and starts again after the last one.
  return () => listas[vez++ % listas.length]!()
}

async function medirRetorno() {
  const antigas = deDoisAnos()
  const valor = await comparar(20, retornoDe(5_000, antigas), retornoDe(500, antigas))
  return { nome: 'o retorno do banco, com dois anos de remessas: 5.000 Pix ÷ 500', valor, limite: 12 }
}

async function medirFila() {
  // Ten different lists of 500 hold as many diárias as the single list of 5,000, so both sides
  // walk through a similar amount of data.
  const valor = await comparar(30, filaDe(5_000), umaDeCada(Array.from({ length: 10 }, () => filaDe(500))))
  return { nome: 'a lista das diárias a pagar de um mês: 5.000 ÷ 500', valor, limite: 12 }
}

/**
 * The second measurement starts after the first has ended, so they don't compete for the
 * processor.
 */
export const medir: Medir = async () => [await medirRetorno(), await medirFila()]
