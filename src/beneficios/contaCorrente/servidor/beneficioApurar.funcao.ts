/*
 * Serves the request to calculate a company's month, either as a preview or to store it. It checks
 * the company and the month, runs the calculation, stores it when asked and not refused, and
 * returns one page of people. Storing runs are held to one per company within this process, while
 * previews run freely.
 */
import { caminhoDaColecao } from '@nuvem/comum/caminhos'
import { ErroDaNuvem, recusarSe } from '@nuvem/comum/erros'
import type { Banco } from '@nuvem/servidor/banco'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import type { Mes } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { umIdOuVazio } from '@/data/servidor/umId'
import { normalizarTexto } from '@/data/texto/basico'
import { PEDIDOS } from '../../pedidos/blocos'
import { preparaPedidos } from '../../pedidos/quemPode'
import { pedidosDoAmbiente } from '../../pedidos/servidor/guarda'
import { conferirEmpresaDoPedido } from '../../pedidos/servidor/mover'
import type { CabecalhoDoPedido } from '../../pedidos/tipos'
import { avisoDaCompetencia, primeiroMesApuravel } from '../competenciaApuravel'
import { apurarNoServidor, gravarApuracao } from './apurar'

const PESSOAS_POR_PAGINA = 50

/**
 * Kept in this process's memory. Between separate processes, the version check when the header is
 * stored is what stops a second run.
 */
const gravando = new Set<string>()

async function umaDeCadaVez<T>(chave: string, gravar: () => Promise<T>): Promise<T> {
  // Nothing is awaited between the check and the add, so two requests cannot both get through. The
  // second is refused at once, not queued.
  if (gravando.has(chave))
    throw new ErroDaNuvem('aborted', 'Já há uma apuração desta empresa sendo gravada. Espere ela terminar.')
  gravando.add(chave)
  // The key is released on failure too; otherwise the company would stay blocked until a restart.
  return gravar().finally(() => gravando.delete(chave))
}

async function primeiroMesDaEmpresa(banco: Banco, ambiente: string, empresaId: string): Promise<Mes | null> {
  // The earliest order in the environment sets the month, whichever company it belongs to; the
  // company narrows only the second read.
  const [primeiro] = await banco.buscar<CabecalhoDoPedido>(caminhoDaColecao(ambiente, PEDIDOS), {
    ordem: [['competencia', 'asc']],
    limite: 1,
  })
  if (!primeiro) return null
  const { competencia } = primeiro
  // The full orders are needed, not just the month: an adjustment for purchases made outside can
  // open the month before the first order.
  const doMes = await pedidosDoAmbiente(banco, ambiente).pedidos([
    ['empresaId', '==', empresaId],
    ['competencia', '==', competencia],
  ])
  return primeiroMesApuravel(competencia, doMes, empresaId)
}

/** Sem `gravar`, só mostra. Com `recusa` na resposta, nada foi gravado. As páginas começam no zero. */
export default funcao({
  entrada: z.object({
    competencia: z.string().max(20),
    empresaId: umIdOuVazio,
    gravar: z.boolean(),
    motivo: z.string().trim().max(1_000).nullish(),
    pagina: z.number().int().min(0).nullish(),
    busca: z.string().max(200).nullish(),
  }),
  quem: preparaPedidos,
  async executar({ competencia, empresaId, gravar, motivo, pagina, busca }, contexto) {
    const { banco, ator } = contexto
    await conferirEmpresaDoPedido(contexto, empresaId)
    // Applies to previews as well: a month that has not ended, or that precedes the purchases, is
    // rejected before any calculation.
    recusarSe(avisoDaCompetencia(competencia, hoje(), await primeiroMesDaEmpresa(banco, ator.orgId, empresaId)))

    // The calculation sits inside the lock together with the storing, because it is where the next
    // version number is read.
    async function apurar() {
      const pedido = { competencia, empresaId, motivo: motivo ?? '', apuradoPorNome: ator.nome || ator.email || 'DP' }
      const montada = await apurarNoServidor(banco, ator.orgId, pedido)
      if (gravar && !montada.recusa) await gravarApuracao(banco, ator, montada)
      return montada
    }
    const { cabecalho, extratos, apurada, recusa, seguintes } = await (gravar
      ? umaDeCadaVez(`${ator.orgId}/${empresaId}`, apurar)
      : apurar())
    const procurado = normalizarTexto(busca ?? '')
    // An empty search matches everyone, as any text includes the empty one.
    const achadas = extratos.filter(({ nome }) => normalizarTexto(nome).includes(procurado))
    // With 120 matches there are three pages, and page 2 holds the last 20. A page past the end
    // comes back empty.
    const inicio = (pagina ?? 0) * PESSOAS_POR_PAGINA
    return {
      recusa,
      /** Os meses já apurados que trazem o saldo deste: gravado ele, refazem-se por esta ordem. */
      seguintes,
      versao: gravar && !recusa ? cabecalho.versao : null,
      totais: cabecalho.totais,
      pessoas: achadas.slice(inicio, inicio + PESSOAS_POR_PAGINA),
      paginas: Math.ceil(achadas.length / PESSOAS_POR_PAGINA),
      semFicha: apurada.semFicha,
      semLinhas: apurada.previsto.semLinhas.map(({ id }) => id),
      naoPagam: apurada.previsto.naoPagam.map(({ id }) => id),
    }
  },
})
