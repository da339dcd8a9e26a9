/*
 * Spends a company's daily accesses by repeating one cycle: reserve a step, call the government,
 * store the answer. Reserving and storing each run in their own mesa, and the call happens between
 * them. A step is either a search, which lists event ids and moves its window queue forward, or a
 * download of events already listed. The loop ends when no step is granted: the work is finished,
 * the limit is spent, or the day does not allow access.
 */
import type { Meios } from '@nuvem/servidor/funcoes/funcao'
import { hoje, paraMs } from '@/data/calendario/fuso'
import { criarAssinador } from '@/data/servidor/governo/assinatura'
import { certificadoParaUsar } from '@/data/servidor/governo/certificado'
import { lerXml, type NoDoXml, primeiroNo, textoDoNo, todosOsNos } from '@/data/servidor/governo/lerXml'
import { COLECOES_DA_BAIXA_DO_ESOCIAL as COLECOES } from '../../eventos/colecoes'
import { type MesaDoEsocial, naMesaDoServidor, semIndefinidos } from '../../eventos/servidor/mesa'
import { chamarOEsocial } from '../../servidor/governo/servicosDoEsocial'
import { ACESSOS_POR_DIA, type BaixaDoEsocial, type Busca, type EventoBaixado, type PessoaDaBaixa } from '../tipos'
import { avancar } from './janelas'
import { instanteDoGoverno, lerEventoBaixado } from './lerEventoBaixado'
import { type PedidoDaBaixa, pedidoDeArquivos, pedidoDeBusca } from './pedidosDaBaixa'

const POR_RESPOSTA = 50
/**
 * Compared with the day of the month: from the 1st to the 7th no access is made.
 */
const PRIMEIRO_DIA_COM_ACESSO = 8
const NADA_ACHADO = '406'

/**
 * Joins a request to what must be done with its answer, so the loop treats searches and downloads
 * alike. `guardar` receives a new mesa, since the one that chose the step is over by then.
 */
interface Passo {
  pedido: PedidoDaBaixa
  guardar: (resposta: NoDoXml, mesa: MesaDoEsocial) => Promise<void>
  /** Recusado, o passo dá a vez aos outros. */
  adiar?: (mesa: MesaDoEsocial) => void
}

const mudar = (mesa: MesaDoEsocial, colecao: string, id: string, dados: object) =>
  mesa.t.atualizar(`${mesa.raiz}/${colecao}/${id}`, semIndefinidos(dados))

/**
 * Without a person the step is about rubricas, whose queue lives inside the company's record; a
 * person's queue is the person's own record. `anotar` hides that difference.
 */
function passoDeBusca({ id: empresaId, raiz, rubricas }: BaixaDoEsocial, pessoa: PessoaDaBaixa | undefined): Passo {
  const busca = pessoa ?? rubricas
  const anotar = (mesa: MesaDoEsocial, nova: Busca) =>
    pessoa
      ? mudar(mesa, COLECOES.pessoas, pessoa.id, nova)
      : mudar(mesa, COLECOES.empresas, empresaId, { rubricas: nova })
  return {
    pedido: pedidoDeBusca(raiz, pessoa?.cpf, busca.janelas[0]),
    // The windows stay untouched, so nothing is lost; only `feitas` grows, which moves this search
    // behind those with fewer turns.
    adiar: mesa => anotar(mesa, { janelas: busca.janelas, achados: busca.achados, feitas: busca.feitas + 1 }),
    async guardar(resposta, mesa) {
      const recibos = new Map(
        todosOsNos(resposta, 'identificadorEvt').map(no => [textoDoNo(no, 'id'), textoDoNo(no, 'nrRec')]),
      )
      for (const [idEvento, nrRec] of recibos) {
        const id = `${empresaId}_${idEvento}`
        // The id becomes part of a document path, hence the strict format. An event already stored
        // is skipped, otherwise a repeated search would send a downloaded one back to 'listado'.
        if (!/^\w{1,60}$/.test(idEvento) || (await mesa.ler(COLECOES.eventos, id))) continue
        const evento = { empresaId, idEvento, nrRec, cpf: pessoa?.cpf ?? null, situacao: 'listado' }
        mesa.t.criar(`${mesa.raiz}/${COLECOES.eventos}/${id}`, evento)
      }
      // With a total of 120 and 50 receipts, the answer was cut, and the search resumes from the
      // last event returned. A missing total counts as zero, so the window is taken as complete.
      const haMais = Number(textoDoNo(resposta, 'qtdeTotEvtsConsulta')) > recibos.size
      const cortadaEm = haMais ? paraMs(instanteDoGoverno(textoDoNo(resposta, 'dhUltimoEvtRetornado'))) : null
      anotar(mesa, avancar(busca, recibos.size, cortadaEm, Date.now()))
    },
  }
}

const passoDeArquivos = ({ raiz }: BaixaDoEsocial, listados: readonly EventoBaixado[]): Passo => ({
  pedido: pedidoDeArquivos(
    raiz,
    listados.map(({ idEvento }) => idEvento),
  ),
  async guardar(resposta, mesa) {
    // Files are matched by the event's Id attribute, so their order in the answer does not matter.
    const arquivos = new Map(todosOsNos(resposta, 'arquivo').map(no => [primeiroNo(no, 'evt')?.getAttribute('Id'), no]))
    for (const { id, idEvento } of listados) {
      const arquivo = arquivos.get(idEvento)
      // An event whose file did not come also leaves 'listado'; otherwise it would be requested
      // again in every download.
      mudar(mesa, COLECOES.eventos, id, arquivo ? lerEventoBaixado(arquivo, idEvento) : { situacao: 'indisponivel' })
    }
  },
})

/** Baixa quando o pedido enche, quando as buscas acabam, ou no último acesso do dia: todo dia chega alguma coisa. */
async function escolherOPasso(mesa: MesaDoEsocial, baixa: BaixaDoEsocial, ultimoDoDia: boolean): Promise<Passo | null> {
  const daEmpresa = ['empresaId', '==', baixa.id] as const
  const listados = await mesa.buscar<EventoBaixado>(COLECOES.eventos, [...daEmpresa], ['situacao', '==', 'listado'])
  const [pessoa] = (await mesa.buscar<PessoaDaBaixa>(COLECOES.pessoas, [...daEmpresa]))
    .filter(({ janelas }) => janelas.length)
    .sort((a, b) => a.feitas - b.feitas)
  // The search with fewer turns goes first, and a tie favours rubricas: 2 against 2 picks
  // rubricas, 3 against 2 picks the person. With no person waiting, Infinity lets rubricas
  // through.
  const vezDasRubricas = baixa.rubricas.janelas.length > 0 && baixa.rubricas.feitas <= (pessoa?.feitas ?? Infinity)
  const busca = vezDasRubricas || pessoa ? passoDeBusca(baixa, vezDasRubricas ? undefined : pessoa) : null
  const baixar = listados.length >= POR_RESPOSTA || (listados.length > 0 && (!busca || ultimoDoDia))
  return baixar ? passoDeArquivos(baixa, listados.slice(0, POR_RESPOSTA)) : busca
}

/** O acesso é contado antes de ser feito: se o processo morrer no meio, sobra um, em vez de passar do limite. */
async function reservarOPasso(mesa: MesaDoEsocial, empresaId: string): Promise<Passo | null> {
  const dia = hoje()
  // All companies are read, not just this one, because those with the same `raiz` share the daily
  // limit.
  const todas = await mesa.buscar<BaixaDoEsocial>(COLECOES.empresas)
  const baixa = todas.find(({ id }) => id === empresaId)
  if (baixa?.situacao !== 'andando') return null
  const usados = ({ acessos }: BaixaDoEsocial) => (acessos?.dia === dia ? acessos.quantos : 0)
  const doEmpregador = todas.filter(({ raiz }) => raiz === baixa.raiz).reduce((total, uma) => total + usados(uma), 0)
  // The tighter of two limits wins. With a `teto` of 6 and 2 used here, 4 remain; if the whole
  // `raiz` has used 7 of 10, only 3 do.
  const restam = Math.min(baixa.teto - usados(baixa), ACESSOS_POR_DIA - doEmpregador)
  // Chosen before the limits are checked, so a download with nothing left to do is marked
  // 'concluida' even on a day without accesses.
  const passo = await escolherOPasso(mesa, baixa, restam === 1)
  if (!passo) mudar(mesa, COLECOES.empresas, empresaId, { situacao: 'concluida', ultimoErro: null })
  if (!passo || restam < 1 || baixa.paradaEm === dia || Number(dia.slice(8)) < PRIMEIRO_DIA_COM_ACESSO) return null
  mudar(mesa, COLECOES.empresas, empresaId, { acessos: { dia, quantos: usados(baixa) + 1 }, ultimoErro: null })
  return passo
}

async function guardarAResposta(
  mesa: MesaDoEsocial,
  empresaId: string,
  passo: Passo,
  resposta: NoDoXml,
): Promise<void> {
  const codigo = textoDoNo(resposta, 'cdResposta')
  // `NADA_ACHADO` is stored like a success: with no receipts in it, the window is still crossed
  // off and the queue moves on.
  if (/^2\d\d$/.test(codigo) || codigo === NADA_ACHADO) return passo.guardar(resposta, mesa)
  // Anything outside 2xx and 4xx throws, which ends the run and leaves the message in
  // `ultimoErro`. The step's queue is unchanged, but the access stays counted.
  if (!/^4\d\d$/.test(codigo)) throw new Error(`O governo não atendeu (${codigo || 'resposta ilegível'}).`)
  // Insistir numa recusa só gastaria os acessos, que a empresa divide com os outros sistemas dela.
  const ultimoErro = `O governo recusou: ${textoDoNo(resposta, 'descResposta').slice(0, 300)} (código ${codigo}).`
  mudar(mesa, COLECOES.empresas, empresaId, { paradaEm: hoje(), ultimoErro })
  passo.adiar?.(mesa)
}

/** Gasta os acessos de hoje, um pedido de cada vez. Numa falha, para até a próxima hora. */
export async function rodarABaixa(meios: Meios, orgId: string, empresaId: string): Promise<void> {
  const naMesa = <R>(corpo: (mesa: MesaDoEsocial) => Promise<R>) => naMesaDoServidor(meios.banco, orgId, corpo)
  try {
    const empresa = await naMesa(mesa => mesa.empresa(empresaId))
    const certificado = await certificadoParaUsar(meios, orgId, empresa)
    const assinar = criarAssinador(certificado)
    const ligacao = { ajustes: meios.ajustes, certificado, ambiente: 'producao' } as const
    for (;;) {
      // After a refusal this returns null on the next turn, because `paradaEm` is already today's
      // date.
      const passo = await naMesa(mesa => reservarOPasso(mesa, empresaId))
      if (!passo) return
      const resposta = lerXml(await chamarOEsocial(ligacao, passo.pedido.operacao, assinar(passo.pedido.xml)))
      await naMesa(mesa => guardarAResposta(mesa, empresaId, passo, resposta))
    }
  } catch (erro) {
    await naMesa(async mesa => mudar(mesa, COLECOES.empresas, empresaId, { ultimoErro: (erro as Error).message }))
  }
}
