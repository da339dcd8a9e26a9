import { noServidor } from '@nuvem/cliente/funcoes'
import { subirPdfParaEnvio } from '@/data/arquivos/envios'
import { cabeNoEmail, textoDoPdfGrande } from '@/data/pdf/limiteDoAnexo'
import { pdfParaEnvio } from '@/data/pdf/pdfParaEnvio'
import { mensagemDeErroDaFatura } from '@/sessao/erros/frases'
import { foiFaturada } from '../../fatura/situacaoDaFatura'
import type { Fatura } from '../../tipos'
import { acaoDaCobrancaAgrupada, lerCobrancaAgrupada } from '../agrupada/acoes'
import { cobrancaDaFatura } from '../agrupada/juntar'
import type { CobrancaAgrupada, FaturasPorId } from '../agrupada/tipos'
import type { CadastrosDaCobranca } from '../useCadastrosDaCobranca'
import { papelDaCobrancaParaEnvio, papelDaFaturaParaEnvio } from './papeis'

export interface ResultadoDoEnvio {
  ok: boolean
  texto: string
}

export type ModoDoEnvio = 'separado' | 'junto'

type Remetente = CadastrosDaCobranca & { uid: string | undefined }

const ORIGENS = { contrato: ' (e-mail de faturamento do contrato)', cliente: ' (e-mail do cliente)' }

const enviarFaturaAoCliente = noServidor<typeof import('../servidor/enviarFaturaAoCliente.funcao')>(
  'enviarFaturaAoCliente',
  { refaz: 'caminho' },
)

const avisoDoPix = (semPix: string | null) => (semPix ? ` Atenção: foi SEM Pix — ${semPix}` : '')

const falha = (erro: unknown, reserva: string) => ({
  ok: false,
  texto: (erro instanceof Error && erro.message) || reserva,
})

async function enviarPdfDaFatura(faturaId: string, pdf: Blob, uid: string | undefined) {
  if (!uid) throw new Error('Entre no sistema de novo para mandar a fatura.')
  if (!pdf.size) throw new Error('O PDF da fatura saiu vazio — tente de novo.')
  if (!cabeNoEmail(pdf.size)) throw new Error(textoDoPdfGrande(pdf.size))
  return enviarFaturaAoCliente({ faturaId, caminho: await subirPdfParaEnvio(uid, pdf) })
}

export async function mandarFaturaAoCliente(fatura: Fatura, remetente: Remetente): Promise<ResultadoDoEnvio> {
  if (!foiFaturada(fatura)) return { ok: false, texto: 'Só a fatura emitida vai ao cliente.' }
  try {
    const { html, semPix } = await papelDaFaturaParaEnvio(fatura, remetente)
    const { paraMascarado, origemDoEmail } = await enviarPdfDaFatura(fatura.id, await pdfParaEnvio(html), remetente.uid)
    return { ok: true, texto: `Enviada para ${paraMascarado}${ORIGENS[origemDoEmail]}.${avisoDoPix(semPix)}` }
  } catch (erro) {
    return falha(erro, 'Não consegui mandar a fatura.')
  }
}

export async function mandarCobrancaAgrupada(
  cobranca: CobrancaAgrupada,
  faturas: FaturasPorId,
  remetente: Remetente,
): Promise<ResultadoDoEnvio> {
  const { uid } = remetente
  if (!uid) return { ok: false, texto: 'Entre no sistema de novo para mandar a cobrança.' }
  try {
    const subir = async ({ html }: { html: string }) => subirPdfParaEnvio(uid, await pdfParaEnvio(html))
    const capa = await papelDaCobrancaParaEnvio(cobranca, faturas, remetente)
    const caminhos = [await subir(capa)]
    for (const fatura of cobranca.faturaIds.flatMap(id => faturas.get(id) ?? []))
      caminhos.push(await subir(await papelDaFaturaParaEnvio(fatura, remetente)))
    const { paraMascarado } = await acaoDaCobrancaAgrupada({ acao: 'enviar', id: cobranca.id, caminhos })
    const feito = `Cobrança ${cobranca.numero} enviada para ${paraMascarado} (capa + ${caminhos.length - 1} fatura(s)).`
    return { ok: true, texto: feito + avisoDoPix(capa.semPix) }
  } catch (erro) {
    return falha(erro, 'Não consegui mandar a cobrança.')
  }
}

/** Uma de cada vez, e a falha de uma não para as outras. Juntas, cada cobrança sai uma vez só. */
export async function mandarEmLote(faturas: readonly Fatura[], modo: ModoDoEnvio, remetente: Remetente) {
  const dosGrupos = new Map<string, ResultadoDoEnvio>()
  async function mandar(fatura: Fatura): Promise<ResultadoDoEnvio> {
    const grupo = modo === 'junto' && cobrancaDaFatura(fatura)
    if (!grupo) return mandarFaturaAoCliente(fatura, remetente)
    const anterior = dosGrupos.get(grupo.id)
    if (anterior) return anterior.ok ? { ok: true, texto: `Foi junto com a cobrança ${grupo.numero}.` } : anterior
    const resultado = await lerCobrancaAgrupada(grupo.id).then(
      lida => mandarCobrancaAgrupada(lida.cobranca, lida.faturas, remetente),
      erro => ({ ok: false, texto: mensagemDeErroDaFatura(erro, 'esta fatura') }),
    )
    dosGrupos.set(grupo.id, resultado)
    return resultado
  }
  const linhas: (ResultadoDoEnvio & { fatura: Fatura })[] = []
  for (const fatura of faturas) linhas.push({ fatura, ...(await mandar(fatura)) })
  return linhas
}
