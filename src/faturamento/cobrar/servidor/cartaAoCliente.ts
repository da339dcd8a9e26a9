import { recusa, recusarSe } from '@nuvem/comum/erros'
import type { Banco } from '@nuvem/servidor/banco'
import type { Carta } from '@nuvem/servidor/correio/smtp'
import type { Contexto } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import type { DestinoDoEnvio } from '@/cadastro/clientes/contatosDoCliente'
import type { Empresa } from '@/cadastro/tipos'
import { enviarAvisoOuRecusar } from '@/comunicacao/avisar/servidor/enviarAviso'
import { agoraEmISO } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { formatarCentavos } from '@/data/texto/dinheiro'
import type { ContaFinanceira } from '@/financeiro/contas/tipos'
import { motivoDoErro } from '@/sessao/erros/frases'
import { notaQueVale } from '../../fatura/notaQueVale'
import { arquivoDaNota } from '../../notas/servidor/arquivoDaNota'
import type { Fatura, NotaFiscalServico } from '../../tipos'
import type { EnvioAoCliente } from '../agrupada/tipos'
import { dadosDeRecebimento, empresaQueEmite, pixDoSaldo } from '../recebimento'

type Anexo = NonNullable<Carta['anexos']>[number]

export const caminhoDoPdf = z.string().max(500)

export const lerEmissores = async (banco: Banco, raiz: string) => ({
  empresas: await banco.buscar<Empresa>(`${raiz}/empresas`),
  contas: await banco.buscar<ContaFinanceira>(`${raiz}/contas_financeiras`),
})

/** Toda carta de cobrança termina igual: quanto, até quando, o Pix e quem cobra. */
export function cartaDeCobranca(
  { assunto, abertura }: { assunto: string; abertura: string },
  fatura: Fatura,
  { empresas, contas }: Awaited<ReturnType<typeof lerEmissores>>,
): Omit<Carta, 'para'> {
  const empresa = empresaQueEmite(fatura, empresas)
  const { saldoCentavos, copiaECola } = pixDoSaldo({ fatura, recebimento: dadosDeRecebimento(empresa, contas) })
  const grupo = fatura.agrupamento?.numero
  const paragrafos = [
    abertura,
    saldoCentavos &&
      `Valor a pagar: ${formatarCentavos(saldoCentavos)}\nVencimento: ${diaBr(fatura.dataVencimento) || 'a combinar'}`,
    grupo
      ? `Ela faz parte da cobrança ${grupo}: pague pelo Pix da cobrança.`
      : copiaECola && `Pix copia e cola:\n${copiaECola}`,
    empresa && `Atenciosamente,\n${empresa.nome}`,
  ]
  return {
    assunto: [assunto, empresa?.nome].filter(Boolean).join(' — '),
    texto: paragrafos.filter(Boolean).join('\n\n'),
    responderPara: empresa?.emailContato || undefined,
  }
}

/** Só o que a própria pessoa subiu para enviar: outro caminho mandaria para fora qualquer arquivo que ela lê. */
export async function pdfEnviado({ ator, lerArquivo }: Contexto, caminho: string, nome: string): Promise<Anexo> {
  const pasta = `orgs/${ator.orgId}/relatorios/${ator.uid}/`
  if (!caminho.startsWith(pasta) || !/^[\w-]+\.pdf$/.test(caminho.slice(pasta.length)))
    throw recusa('O PDF não está na sua pasta de envios — gere-o de novo.')
  return { nome: `${nome.replace(/[^\w-]+/g, '-')}.pdf`, bytes: await lerArquivo(caminho), tipo: 'application/pdf' }
}

export async function anexosDaNota(banco: Banco, raiz: string, faturaId: string): Promise<Anexo[]> {
  const notas = await banco.buscar<NotaFiscalServico>(`${raiz}/notas_fiscais`, {
    filtros: [['faturaId', '==', faturaId]],
  })
  const nota = notas.find(notaQueVale)
  if (!nota) return []
  const arquivos = await Promise.all((['pdf', 'xml'] as const).map(tipo => arquivoDaNota(banco, raiz, nota, tipo)))
  return arquivos.map(({ nome, bytes, contentType }) => ({ nome, bytes, tipo: contentType }))
}

export const mascarar = (emails: readonly string[]) =>
  emails.map(email => email.replace(/^(.{1,2})[^@]*@/, '$1***@')).join(', ')

/** O desfecho fica anotado, saia a carta ou não. */
export async function enviarEAnotar(
  contexto: Contexto,
  destino: DestinoDoEnvio,
  carta: Omit<Carta, 'para'>,
  anotar: (envio: EnvioAoCliente) => Promise<unknown>,
): Promise<{ em: string; paraMascarado: string }> {
  const { ator } = contexto
  const envio = { em: agoraEmISO(), porNome: ator.nome, paraMascarado: mascarar(destino.emails) }
  try {
    recusarSe(destino.motivo)
    const { recusados } = await enviarAvisoOuRecusar(contexto, {
      ambiente: ator.orgId,
      aviso: 'financeiro.fatura-cliente',
      carta,
      para: destino.emails,
      paraPorSetor: destino.porSetor,
    })
    envio.paraMascarado = mascarar(destino.emails.filter(email => !recusados.includes(email)))
  } catch (erro) {
    await anotar({ ...envio, ok: false, erro: motivoDoErro(erro) })
    throw erro
  }
  await anotar({ ...envio, ok: true })
  return { em: envio.em, paraMascarado: envio.paraMascarado }
}
