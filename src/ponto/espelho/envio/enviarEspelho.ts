/*
 * Sends one person's timesheet for signature and sums up a batch of such sends in one sentence.
 * The draft is checked first, then the HTML becomes a PDF, and the draft is built again with the
 * signature places found in it before both go to the signatures client. Every outcome comes back
 * as a DesfechoDoEspelho value, which avisoDoEnvio counts.
 */
import { clienteDeAssinaturas } from '@/assinaturas/cliente'
import { caminhoDoRascunho, novoIdLocal } from '@/assinaturas/envelope/pedido'
import type { ResultadoDoEnvio } from '@/assinaturas/tipos'
import { agoraEmMs } from '@/data/calendario/fuso'
import { pdfDoDocumentoComLugares } from '@/data/pdf/pdfDoDocumento'
import type { TipoDoToast } from '@/data/ui/avisos/toasts'
import { lerFalha } from '@/sessao/erros/falha'
import type { PessoaDoEspelho } from '../linhasDoEspelho'
import { montarEspelho } from '../papel/espelho'
import { type OpcoesDoEnvio, rascunhoDoEspelho } from './rascunhoDoEspelho'

export type DesfechoDoEspelho = { ok: true; res: ResultadoDoEnvio } | { ok: false; motivo: string; jaExistia: boolean }

/**
 * The code 'already-exists' is marked apart so that avisoDoEnvio can treat a repeat as harmless
 * instead of as a problem.
 */
export function falhaDoEnvio(erro: unknown): DesfechoDoEspelho {
  const { codigo, frase } = lerFalha(erro)
  return { ok: false, motivo: frase || 'falha desconhecida ao enviar', jaExistia: codigo === 'already-exists' }
}

/** Nunca lança: a falha de uma pessoa não para o envio das outras. */
export async function enviarEspelho(
  { ficha, params, retrato }: PessoaDoEspelho,
  orgId: string,
  uid: string,
  opcoes: OpcoesDoEnvio,
): Promise<DesfechoDoEspelho> {
  const arquivoId = novoIdLocal('esp')
  const caminho = caminhoDoRascunho(orgId, uid, arquivoId)
  // Built once so that the rehearsal and the final draft share the same ids and path; the PDF is
  // sent under that same path.
  const pedido = {
    ...opcoes,
    ficha,
    retrato,
    ano: params.ano,
    mes: params.mes,
    caminho,
    arquivoId,
    idDaEmpresa: novoIdLocal('e'),
  }
  const impedido = (problemas: string[]) => falhaDoEnvio({ message: problemas.join(' ') })
  const { empresa } = opcoes
  try {
    // A rehearsal without places: a person who can't receive the document is turned away before
    // the PDF is rendered.
    const ensaio = rascunhoDoEspelho(pedido)
    if ('problemas' in ensaio) return impedido(ensaio.problemas)
    const assinaturaDaEmpresa = empresa && {
      nome: empresa.nome,
      cargo: empresa.cargo.trim() || `Setor ${empresa.setorNome}`,
    }
    const html = montarEspelho({
      ...params,
      paraAssinaturaEletronica: true,
      emitidoEm: new Date(agoraEmMs()),
      assinaturaDaEmpresa,
    })
    const { blob, lugares } = await pdfDoDocumentoComLugares(html)
    // The places are known only after rendering, hence the second build. It can still report
    // problems, which end the send like the first ones.
    const pronto = rascunhoDoEspelho({ ...pedido, lugares })
    if ('problemas' in pronto) return impedido(pronto.problemas)
    return { ok: true, res: await clienteDeAssinaturas.enviar([{ caminho, pdf: blob }], pronto.rascunho) }
  } catch (erro) {
    return falhaDoEnvio(erro)
  }
}

export function avisoDoEnvio(desfechos: readonly DesfechoDoEspelho[]): [string, TipoDoToast] {
  const falhas = desfechos.filter(desfecho => !desfecho.ok)
  const repetidos = falhas.filter(({ jaExistia }) => jaExistia).length
  // Only real problems turn the toast into an error: one sent and one repeated is still 'success'.
  const problemas = falhas.length - repetidos
  const partes = [
    `${desfechos.length - falhas.length} espelho(s) enviado(s)`,
    repetidos && `${repetidos} já tinham sido enviados`,
    problemas && `${problemas} com problema`,
  ]
  return [`${partes.filter(Boolean).join(', ')}.`, problemas ? 'error' : 'success']
}
