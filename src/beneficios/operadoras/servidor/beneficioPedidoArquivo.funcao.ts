/*
 * Produces the file an operator receives for one benefit order and records it on that order within
 * the same transaction. Parameters, companies and the legal base are read first, outside the
 * transaction; inside it the order is opened, its state checked, the file built, hashed and turned
 * into an entry. A generated file is returned only once its entry is written, while a result
 * without a file goes back with nothing recorded.
 */
import { recusa } from '@nuvem/comum/erros'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { empresasAtivas } from '@/cadastro/empresas/empresasAtivas'
import type { ParametrosDoDp } from '@/cadastro/parametros'
import { PARAMETROS_DO_DP_PADRAO } from '@/cadastro/parametros/padrao'
import type { Empresa } from '@/cadastro/tipos'
import { baseDoAmbiente } from '@/data/servidor/baseLegal'
import { umId } from '@/data/servidor/umId'
import { comPontoFinal } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { sha256Hex } from '@/data/texto/sha256'
import { movePedidos } from '../../pedidos/quemPode'
import { abrirPedido, autoriaDe, gravarMovimento } from '../../pedidos/servidor/mover'
import { registrarArquivoDoPedido } from '../../pedidos/transicoes'
import { type ArquivoDoTradutor, arquivoDoTradutor } from '../arquivos/arquivoDoTradutor'
import { ajustesDosArquivos } from '../arquivos/arquivosDoMes'
import { aPartirDasPessoas } from '../vr/gerarArquivo'

/** O arquivo só é entregue junto com o registro dele no pedido. Quando não sai, a resposta diz por quê. */
export default funcao({
  entrada: z.object({ pedidoId: umId, tradutorId: z.string().nullish() }),
  quem: movePedidos,
  async executar({ pedidoId, tradutorId }, contexto): Promise<ArquivoDoTradutor> {
    const { banco, ator } = contexto
    const [guardados, empresas, baseLegal] = await Promise.all([
      banco.ler<ParametrosDoDp>(`orgs/${ator.orgId}/config/dp`),
      banco.buscar<Empresa>(`orgs/${ator.orgId}/empresas`, {}),
      baseDoAmbiente(banco, ator.orgId),
    ])
    // The merge is shallow: a key absent from the stored parameters keeps its default, but a
    // stored nested object replaces the default one whole.
    const ajustes = ajustesDosArquivos({ ...PARAMETROS_DO_DP_PADRAO, ...guardados }, empresasAtivas(empresas))
    return banco.transacao(async t => {
      const aberto = await abrirPedido(contexto, t, pedidoId)
      const { pedido, linhas } = aberto
      // An order without lines is refused just like one in another state. 'enviado' is accepted
      // too, so the file can be generated again after sending.
      if (!linhas || !['aprovado', 'enviado'].includes(pedido.estado)) throw recusa('O arquivo sai do pedido aprovado.')
      // A mesma hora no arquivo e no registro: é com ela que se refaz um para conferir o outro.
      const autoria = autoriaDe(ator)
      const agora = new Date(autoria.em)
      const resultado = arquivoDoTradutor(pedido, linhas, { ...ajustes, tradutorId, agora }, baseLegal)
      if (!resultado) throw recusa(`Não há formato de arquivo para ${comPontoFinal(pedido.operadoraNome)}`)
      const { arquivo, tradutor, canal, totalArquivoCentavos: totalCentavos } = resultado
      // Returning here skips the hash and the write, so the order gains no entry for a file that
      // does not exist.
      if (!arquivo) return resultado

      const nome = arquivo.nomeArquivo
      const hash = await sha256Hex(arquivo.conteudo)
      // The 'api' channel is recorded as 'assistido'; the others keep their name. Only the 'vr'
      // layout carries the line where the people start.
      const registro = registrarArquivoDoPedido(
        pedido,
        {
          nome,
          totalCentavos,
          hash,
          tradutor: tradutor.id,
          canal: canal === 'api' ? 'assistido' : canal,
          ...(tradutor.layout === 'vr' && {
            linhaDaPrimeiraPessoa: aPartirDasPessoas(arquivo.conteudo).primeiraLinha,
          }),
        },
        autoria,
      )
      // Throwing inside the transaction stops it before gravarMovimento, so a refused entry never
      // comes with a delivered file.
      if (!registro.ok) throw recusa(registro.motivo)
      const feito = `gerou ${nome} para ${tradutor.nome} (${formatarCentavos(totalCentavos)})`
      await gravarMovimento(t, ator, aberto, registro.escrita, feito)
      return resultado
    })
  },
})
