/*
 * Issues one document on the server: it tests the request against the model as stored now, draws
 * the next number and writes the finished record. The zod schema bounds the request; inside umaVez
 * the model, the company and the target are then read under the caller's organisation, and a
 * failed check throws before the record is written. documentoDoPedido builds that record, and the
 * last two refusals judge what it built. The client gets back the id, number, time and company,
 * and rebuilds the rest from its own copy.
 */
import { novoId } from '@nuvem/comum/caminhos'
import { recusa, recusarSe } from '@nuvem/comum/erros'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import type { Empresa } from '@/cadastro/tipos'
import { agoraEmISO } from '@/data/calendario/fuso'
import { umId } from '@/data/servidor/umId'
import type { ColecaoConhecida } from '@/sessao/permissoes/dados'
import { estaAoAlcance } from '@/sessao/permissoes/limites'
import { rotuloDoCampo } from '../../campos/camposAutomaticos'
import { criaModelos } from '../../direitos'
import type { AlvoDoModelo, ModeloGuardado } from '../../modelo'
import { normalizarModeloDeDocumento } from '../../normalizar'
import { documentoDoPedido } from '../documentoEmitido'
import { LIMITES_DA_EMISSAO } from '../limitesDaEmissao'

const COLECAO_DO_ALVO: Readonly<Record<Exclude<AlvoDoModelo, 'nenhum'>, ColecaoConhecida>> = {
  colaborador: 'funcionarios',
  cliente: 'clientes',
  posto: 'postos',
  contrato: 'contratos',
}

/** O número e o documento nascem juntos, ou nenhum dos dois. */
export default funcao({
  entrada: z.object({
    chave: z.string().min(1).max(200),
    modeloId: umId,
    modeloVersao: z.number().int(),
    empresaId: umId.nullable(),
    alvo: z.object({ id: umId.nullable(), nome: z.string().max(400) }),
    valores: z.record(z.string().max(60), z.string().max(LIMITES_DA_EMISSAO.valor)),
    motivo: z.string().min(LIMITES_DA_EMISSAO.menorMotivo).max(LIMITES_DA_EMISSAO.motivo).nullable(),
  }),
  quem: criaModelos,
  executar: ({ chave, ...pedido }, { ator, umaVez }) =>
    umaVez(
      chave,
      async t => {
        const raiz = `orgs/${ator.orgId}`
        // An empty id, a missing record and one outside the caller's reach all give null, which is
        // why the refusals below word the last two cases as one.
        const aoAlcance = async <T extends { id: string }>(colecao: ColecaoConhecida, qual: string | null) => {
          const lido = qual ? await t.ler<T>(`${raiz}/${colecao}/${qual}`) : null
          return lido && estaAoAlcance(colecao, ator, { id: lido.id, dados: { ...lido } }) ? lido : null
        }
        const guardado = await t.ler<ModeloGuardado>(`${raiz}/modelos_documentos/${pedido.modeloId}`)
        const modelo = normalizarModeloDeDocumento(guardado)
        if (!modelo) throw recusa('Este modelo não existe mais.')
        recusarSe(modelo.situacao !== 'publicado' && 'Este modelo não está publicado.')
        // A model stored without a version counts as version 1, so a request carrying 1 passes and
        // one carrying 2 is refused.
        recusarSe(
          (guardado?.versao || 1) !== pedido.modeloVersao &&
            'O modelo mudou depois que esta janela se abriu. Feche-a e emita de novo, com o texto de agora.',
        )
        // A model with no company of its own may be issued for whichever company the request
        // names, or for none.
        recusarSe(modelo.empresaId && modelo.empresaId !== pedido.empresaId && 'Este modelo é de outra empresa.')
        const empresa = await aoAlcance<Empresa>('empresas', pedido.empresaId)
        if (pedido.empresaId && !empresa)
          throw recusa('A empresa deste documento não existe mais, ou não é uma das suas.')
        if (modelo.alvo !== 'nenhum' && !(await aoAlcance(COLECAO_DO_ALVO[modelo.alvo], pedido.alvo.id)))
          throw recusa(`${pedido.alvo.nome || 'O cadastro'} não existe mais, ou não é dos seus.`)

        const documento = documentoDoPedido(modelo, pedido, {
          numero: await t.proximoNumero(`${raiz}/documentos_emitidos_numeracao/atual`),
          emitidoEmISO: agoraEmISO(),
          emitidoPor: { uid: ator.uid, nome: ator.nome.slice(0, 120) },
          empresa: empresa && { nome: empresa.nome, cnpj: empresa.cnpj ?? '' },
        })
        const { lacunas, motivoDasLacunas, numero, emitidoEmISO } = documento
        // Gaps pass only with a reason. This runs after the number is drawn, so it relies on the
        // throw undoing that step too.
        if (lacunas.length && !motivoDasLacunas)
          throw recusa(`Faltam dados: ${lacunas.map(campo => rotuloDoCampo(campo, modelo.campos)).join(', ')}.`)
        // The length is that of the JSON, so keys, quotes and escapes count: five answers of
        // 12,000 characters each pass the schema, yet together they exceed 60,000 here.
        if (JSON.stringify(documento.valores).length > LIMITES_DA_EMISSAO.valores)
          throw recusa('As respostas são compridas demais para um documento só. Encurte-as.')
        const novo = novoId()
        t.gravar(`${raiz}/documentos_emitidos/${novo}`, documento)
        return { id: novo, numero, emitidoEmISO, empresa: documento.empresa }
      },
      pedido,
    ),
})
