/*
 * Generates the bank file in a single run: choose again what enters, check the paying account, the
 * date, the total and the changed keys, take the next number, build the text, store it and mark
 * the accounts. The total sent by the browser serves only for comparison; the amounts come from
 * the accounts just read. umaVez ties the run to pedido.chave, so that a repeated request gets the
 * same file instead of a second one.
 */
import { novoId } from '@nuvem/comum/caminhos'
import { recusa, recusarSe } from '@nuvem/comum/erros'
import type { Transacao } from '@nuvem/servidor/banco'
import { type Contexto, funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import type { Empresa } from '@/cadastro/tipos'
import { agoraEmISO, hoje } from '@/data/calendario/fuso'
import { DESPESAS_POR_CHAMADA, type Despesa, type RemessaDaDespesa } from '@/data/lancamentos/despesa'
import { abrirMesa } from '@/data/servidor/mesa'
import { umId } from '@/data/servidor/umId'
import { nomeDoBanco } from '@/data/tabelas/bancos'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { conferirLimites } from '@/sessao/servidor/limites'
import { lancaDespesas } from '../../direitos'
import type { ContaDaBaixa } from '../../entreEmpresas/veredictoDaBaixa'
import { mudarADespesa } from '../../servidor/despesaNaMesa'
import { RemessaRecusada } from '../campos'
import { montarRemessaCnab240 } from '../cnab240'
import { chaveDaContaQuePaga, empresaQuePaga, remessaEntreEmpresas } from '../contaQuePaga'
import { normalizarChaveDaRemessa } from '../pagamentos'
import { recusaDaRemessa, SEM_CONTA_QUE_PAGA } from '../recusaDaRemessa'
import type { RemessaConfig, RemessaGerada } from '../tipos'
import { type ArquivoGuardado, caminhoDoArquivo } from './arquivoGuardado'
import { escolherContas } from './escolherContas'
import { proximoNsa } from './proximoNsa'
import { trocasPorConferir } from './trocasPorConferir'

/**
 * The date and the paying account are only bounded in size here; whether the day is valid and the
 * account exists is decided later, inside the run.
 */
const entrada = z.object({
  chave: z.string().max(100).optional(),
  ids: z.array(umId).min(1).max(DESPESAS_POR_CHAMADA),
  /** Como a dá `chaveDaContaQuePaga`. */
  contaQuePaga: z.string().max(200),
  dataPagamento: z.string().max(10),
  totalVistoCentavos: z.int(),
  /** Os ids das trocas de chave que a pessoa viu e confirmou. */
  chavesConferidas: z.array(z.string().max(300)).max(DESPESAS_POR_CHAMADA).default([]),
})

/**
 * The account is looked up by its key in the stored settings, so its bank details do not come from
 * the request. The limits are then checked for the company that owns it, apart from the check on
 * the companies of the expenses made in escolherContas.
 */
async function lerContaQuePaga(t: Transacao, contexto: Contexto, chave: string, despesas: Despesa[]) {
  const raiz = `orgs/${contexto.ator.orgId}`
  const conta = (await t.ler<RemessaConfig>(`${raiz}/config/remessa`))?.contas?.find(
    uma => chaveDaContaQuePaga(uma) === chave,
  )
  if (!conta) throw recusa(SEM_CONTA_QUE_PAGA)
  const empresas = await t.buscar<Empresa>(`${raiz}/empresas`)
  const empresaId = empresaQuePaga(conta, empresas)?.id ?? ''
  await conferirLimites(contexto, { empresa: empresaId })
  const dp = await t.ler<{ transferenciaEntreEmpresas?: ContaDaBaixa['politica'] }>(`${raiz}/config/dp`)
  const veredicto = remessaEntreEmpresas(despesas, conta, { empresas, politica: dp?.transferenciaEntreEmpresas })
  // A verdict that does not block lets the file go on, without a notice from here.
  if (veredicto?.bloqueado) recusarSe(veredicto.recusa)
  return { conta, empresaId }
}

/**
 * A RemessaRecusada, such as the one for a missing convenio in bank 033, becomes a refusal with
 * the same message; other errors go up untouched.
 */
const montar: typeof montarRemessaCnab240 = pedido => {
  try {
    return montarRemessaCnab240(pedido)
  } catch (erro) {
    throw erro instanceof RemessaRecusada ? recusa(erro.message) : erro
  }
}

/** O número, o arquivo e a marca de cada conta saem juntos, ou nada sai: a mesma conta não vai em dois arquivos. */
export default funcao({
  entrada,
  quem: lancaDespesas,
  executar: (pedido, contexto): Promise<RemessaGerada & { favorecidosAgrupados: number }> =>
    contexto.umaVez(pedido.chave, async t => {
      const { ator } = contexto
      const { dataPagamento } = pedido
      const { entram, pagamentos, totalCentavos, favorecidosAgrupados } = await escolherContas(t, contexto, pedido.ids)
      const despesas = entram.map(({ despesa }) => despesa)
      const { conta, empresaId } = await lerContaQuePaga(t, contexto, pedido.contaQuePaga, despesas)
      recusarSe(recusaDaRemessa(dataPagamento, hoje(), entram.length))
      // If the person saw 572790 cents and one of the accounts has since been paid, the totals
      // differ and the file is refused before a number is taken.
      if (totalCentavos !== pedido.totalVistoCentavos)
        throw recusa(
          `As contas mudaram: agora o arquivo sairia com ${formatarCentavos(totalCentavos)}. Confira de novo.`,
        )

      const trocadas = await trocasPorConferir(t, ator.orgId, entram)
      // One unconfirmed change is enough to stop, and only the first is named; the next one shows
      // up on the following attempt.
      const porConferir = trocadas.find(({ id }) => !pedido.chavesConferidas.includes(id))
      if (porConferir) throw recusa(`A chave Pix de ${porConferir.nome} mudou: confira-a com quem recebe e marque-a.`)

      // Taken in the same transaction as the file and the marks, so a refusal by montar just below
      // does not spend the number.
      const nsa = await proximoNsa(t, ator.orgId, conta)
      const arquivo = montar({ conta, pagamentos, dataPagamento, nsa })
      const { conteudo, nomeArquivo } = arquivo
      const arquivoId = novoId()
      const despesasIds = despesas.map(({ id }) => id)
      const guardado: ArquivoGuardado = { conteudo, nomeArquivo, dataPagamento, empresaId, despesasIds }
      t.criar(caminhoDoArquivo(ator.orgId, arquivoId), guardado)
      // Turns vinculos around to find the etiqueta by account: { X: [a, b], Y: [c] } becomes a to
      // X, b to X and c to Y. Accounts paid together therefore share one.
      const etiquetas = new Map(
        Object.entries(arquivo.vinculos).flatMap(([etiqueta, ids]) => ids.map(id => [id, etiqueta])),
      )
      for (const { despesa, valorCentavos, chavePix } of entram) {
        const remessa: RemessaDaDespesa = {
          nsa,
          etiqueta: etiquetas.get(despesa.id) ?? '',
          arquivo: nomeArquivo,
          arquivoId,
          geradaEm: agoraEmISO(),
          bancoCodigo: conta.bancoCodigo,
          bancoNome: nomeDoBanco(conta.bancoCodigo),
          dataPagamento,
          valorCentavos,
          chavePix: normalizarChaveDaRemessa(chavePix),
          por: ator.nome,
        }
        // The same record goes to remessa, which says the account is in a file now, and to the
        // history. tirarDaRemessa clears the first and leaves this history entry in place.
        mudarADespesa(
          { ...abrirMesa(t, ator), despesa },
          { remessa, remessasHistorico: [...(despesa.remessasHistorico ?? []), remessa] },
        )
      }
      return { ...arquivo, favorecidosAgrupados }
    }),
})
