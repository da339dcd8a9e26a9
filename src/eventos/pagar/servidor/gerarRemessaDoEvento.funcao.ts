import { novoId } from '@nuvem/comum/caminhos'
import { CAMPO_ID } from '@nuvem/comum/consulta'
import { recusa, recusarSe } from '@nuvem/comum/erros'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { hoje } from '@/data/calendario/fuso'
import { nomeDoBanco } from '@/data/tabelas/bancos'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { RemessaRecusada } from '@/financeiro/remessa/campos'
import { montarRemessaCnab240 } from '@/financeiro/remessa/cnab240'
import { chaveDaContaQuePaga } from '@/financeiro/remessa/contaQuePaga'
import { recusaDaRemessa, SEM_CONTA_QUE_PAGA } from '@/financeiro/remessa/recusaDaRemessa'
import { proximoNsa } from '@/financeiro/remessa/servidor/proximoNsa'
import type { RemessaConfig, RemessaGerada } from '@/financeiro/remessa/tipos'
import type { PresencaDeEvento, RemessaDeEvento } from '@/noites/tipos'
import { atorPode } from '@/sessao/permissoes/ator'
import { veValores } from '../../acesso'
import { lerNoiteDaPessoa } from '../../noite/servidor/noiteNaMesa'
import { mudarPresenca } from '../../noite/servidor/presencasDaNoite'
import type { Prestador } from '../../tipos'
import { elegibilidadeDoPagamento, nomeDaNoiteNaRemessa, pagamentosDasDiarias } from '../elegibilidade'
import { type ArquivoDaNoite, caminhoDoArquivoDaNoite } from './arquivoDaNoite'

const id = z.string().regex(/^[^/]{1,257}$/)

const montar: typeof montarRemessaCnab240 = pedido => {
  try {
    return montarRemessaCnab240(pedido)
  } catch (erro) {
    throw erro instanceof RemessaRecusada ? recusa(erro.message) : erro
  }
}

/** O número, o arquivo e a marca de cada diária saem juntos, ou nada sai: duas pessoas ao mesmo tempo não pagam em dobro. */
export default funcao({
  entrada: z.object({
    /** A mesma, repetida, traz o arquivo que já saiu. */
    chave: z.string().max(100),
    presencaIds: z.array(id).min(1).max(2000),
    contaQuePaga: z.string().max(200),
    dataPagamento: z.string().max(10),
    totalVistoCentavos: z.int(),
  }),
  quem: ator => veValores(ator) && atorPode(ator, 'editar'),
  executar: (pedido, contexto): Promise<RemessaGerada> =>
    contexto.umaVez(pedido.chave, async t => {
      const { ator } = contexto
      const { dataPagamento } = pedido
      const raiz = `orgs/${ator.orgId}`
      const presencas = await t.buscar<PresencaDeEvento>(`${raiz}/eventos_presencas`, {
        filtros: [[CAMPO_ID, 'in', [...new Set(pedido.presencaIds)]]],
      })
      const eventoIds = [...new Set(presencas.map(({ eventoId }) => eventoId))]
      for (const eventoId of eventoIds) {
        const evento = await lerNoiteDaPessoa(t, ator, eventoId)
        recusarSe(evento.status === 'Cancelado' && `${evento.localNome}: o evento foi cancelado.`)
      }
      const fichas = await t.buscar<Prestador>(`${raiz}/prestadores`, {
        filtros: [[CAMPO_ID, 'in', [...new Set(presencas.map(({ prestadorId }) => prestadorId))]]],
      })
      const elegiveis = elegibilidadeDoPagamento(presencas, new Map(fichas.map(p => [p.id, p]))).filter(
        ({ motivo }) => !motivo,
      )
      recusarSe(!elegiveis.length && 'Ninguém elegível para pagamento neste evento.')
      recusarSe(recusaDaRemessa(dataPagamento, hoje(), elegiveis.length))
      const conta = (await t.ler<RemessaConfig>(`${raiz}/config/remessa`))?.contas?.find(
        uma => chaveDaContaQuePaga(uma) === pedido.contaQuePaga,
      )
      if (!conta) throw recusa(SEM_CONTA_QUE_PAGA)

      const pagamentos = pagamentosDasDiarias(elegiveis)
      const total = pagamentos.reduce((soma, { valorCentavos }) => soma + valorCentavos, 0)
      if (total !== pedido.totalVistoCentavos)
        throw recusa(`As diárias mudaram: agora o arquivo sairia com ${formatarCentavos(total)}. Confira de novo.`)
      const nsa = await proximoNsa(t, ator.orgId, conta)
      const arquivo = montar({ conta, pagamentos, dataPagamento, nsa })

      const remessaId = novoId()
      const vinculos = Object.entries(arquivo.vinculos)
      const remessa: Omit<RemessaDeEvento, 'id'> = {
        data: dataPagamento,
        bancoCodigo: conta.bancoCodigo,
        bancoNome: nomeDoBanco(conta.bancoCodigo) || conta.bancoCodigo,
        nsa,
        totalCentavos: arquivo.totalCentavos,
        qtdPagamentos: arquivo.totalRegistros,
        vinculos: Object.fromEntries(vinculos.map(([etiqueta, ids]) => [etiqueta, ids[0]!])),
        vinculosMultiplos: Object.fromEntries(vinculos.filter(([, ids]) => ids.length > 1)),
        eventoId: eventoIds.length === 1 ? eventoIds[0]! : null,
        eventoNome: [...new Set(elegiveis.map(({ presenca }) => nomeDaNoiteNaRemessa(presenca)))]
          .join(', ')
          .slice(0, 300),
        presencaIds: elegiveis.map(({ presenca }) => presenca.id),
        arquivo: arquivo.nomeArquivo,
        status: 'gerada',
      }
      t.criar(`${raiz}/eventos_remessas/${remessaId}`, { ...remessa, criadoEm: new Date() })
      const { conteudo, nomeArquivo } = arquivo
      const guardado: ArquivoDaNoite = { conteudo, nomeArquivo, dataPagamento }
      t.criar(caminhoDoArquivoDaNoite(ator.orgId, remessaId), guardado)
      for (const { presenca } of elegiveis) mudarPresenca(t, ator, presenca, { pagamento: 'em_remessa', remessaId })
      return arquivo
    }),
})
