/*
 * Sends the PDF report of one visited post to the client when a person asks for it. The order of
 * the checks matters: first that the caller may reach the visit, then that its state allows
 * sending, then the uploaded PDF, and only after that does the letter go out.
 */
import { recusarSe } from '@nuvem/comum/erros'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { caminhoDoPdf, pdfEnviado } from '@/comunicacao/avisar/servidor/enviarAoCliente'
import { umId } from '@/data/servidor/umId'
import { temPapel } from '@/sessao/permissoes/ator'
import { NA_RUA } from '@/sessao/permissoes/conjuntos'
import { podeEnviarRelatorio } from '../../visitar/visitaEstado'
import { mandarRelatorioDaVisita, visitaNaMesa } from './envioDaVisita'

export default funcao({
  entrada: z.object({ execId: umId, postoId: umId, caminho: caminhoDoPdf }),
  quem: ator => temPapel(ator, ...NA_RUA),
  async executar({ execId, postoId, caminho }, contexto): Promise<{ em: string; paraMascarado: string }> {
    const { ator } = contexto
    const daRota = await visitaNaMesa(contexto, execId, postoId)
    const { pode, motivo } = podeEnviarRelatorio(daRota.visita)
    recusarSe(!pode && motivo)
    const pdf = await pdfEnviado(contexto, caminho, `visita-${daRota.execucao.data}`)
    // With `manual`, the letter can still go to the client of the visit's day after the post
    // changed hands; an automatic one is refused.
    return mandarRelatorioDaVisita(contexto, ator.orgId, daRota, {
      origem: 'manual',
      porNome: ator.nome,
      anexos: [pdf],
    })
  },
})
