/*
 * Attaches a proof document to one agenda obligation, or removes it when the document id comes
 * empty. The obligation is read first, because the company to check and the name written to the
 * trail come from the stored record and not from the input. The change and its trail entry go into
 * the same batch and are written together at the end.
 */
import { ErroDaNuvem, recusa } from '@nuvem/comum/erros'
import { z } from 'zod'
import { mesBr } from '@/data/calendario/textos'
import { umId } from '@/data/servidor/umId'
import { ehAdminDoAmbiente } from '../../direitos'
import { conferirEmpresa, funcaoDaCentral } from '../../servidor/funcaoDaCentral'
import { anotarNaCentral } from '../../servidor/trilhaDaCentral'
import { AGENDA, type ObrigacaoDaEmpresa, PASTA_DOS_COMPROVANTES } from '../obrigacoes'

export default funcaoDaCentral({
  /** O documento é o caminho de um arquivo já enviado; vazio, tira o comprovante. */
  entrada: z.object({ obrigacaoId: umId, documentoId: z.string().max(1_000) }),
  quem: ehAdminDoAmbiente,
  async executar({ obrigacaoId, documentoId }, contexto) {
    const { banco, ator, arquivos } = contexto
    const caminho = `orgs/${ator.orgId}/${AGENDA}/${obrigacaoId}` as const
    const obrigacao = await banco.ler<ObrigacaoDaEmpresa>(caminho)
    if (!obrigacao) throw new ErroDaNuvem('not-found', 'Esta obrigação não existe mais.')
    const { empresaId, nome, competencia } = obrigacao
    await conferirEmpresa(contexto, empresaId)
    if (documentoId) {
      // The folder listed belongs to this one obligation, so a path to a file sent for another
      // obligation is refused here.
      const enviados = await arquivos.listar(`orgs/${ator.orgId}/${PASTA_DOS_COMPROVANTES}/${obrigacaoId}`)
      if (!enviados.some(arquivo => arquivo.caminho === documentoId))
        throw recusa('O comprovante não está entre os arquivos desta obrigação: envie-o de novo.')
    }
    // An empty documentoId skips the folder check and stores null, so removal needs no file.
    const lote = banco.lote().atualizar(caminho, { comprovante: documentoId ? { anexado: true, documentoId } : null })
    const acao = documentoId ? 'anexar-comprovante' : 'retirar-comprovante'
    anotarNaCentral(lote, ator, { acao, empresaId, alvo: `${nome} — ${mesBr(competencia)}` })
    await banco.escrever(lote)
  },
})
