/*
 * Server function that e-mails an already uploaded report PDF to a few recipients. The schema
 * cleans the request and `quem` limits who may call; then the recipients, the kind of report and
 * the attachment size are checked before any letter leaves. Each recipient gets a separate letter,
 * and one failure does not stop the others. The trail and the answer are built from who really
 * received it.
 */
import { recusa, recusarSe } from '@nuvem/comum/erros'
import type { Carta } from '@nuvem/servidor/correio/smtp'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { caminhoDoPdf, mascarar, pdfEnviado } from '@/comunicacao/avisar/servidor/enviarAoCliente'
import { enviarAvisoOuRecusar } from '@/comunicacao/avisar/servidor/enviarAviso'
import { agoraEmISO } from '@/data/calendario/fuso'
import { tipoDePapel } from '@/data/papel/tiposDePapel'
import { cabeNoEmail, textoDoPdfGrande } from '@/data/pdf/limiteDoAnexo'
import { anotarAcaoNaTrilha } from '@/data/servidor/trilha'
import { emailValido } from '@/data/texto/email'
import { mandaRelatorios } from '../../../direitos'
import { MAXIMO_DO_RECADO, recusaDosDestinatarios } from '../destinatarios'

export default funcao({
  entrada: z.object({
    caminho: caminhoDoPdf,
    relatorio: z.string().max(100),
    // Quem só alcança algumas empresas diz os nomes de todas.
    recorte: z.array(z.string().max(5_000)).max(30),
    para: z.array(z.string().trim().toLowerCase().refine(emailValido)).max(100),
    recado: z.string().trim().max(MAXIMO_DO_RECADO).default(''),
  }),
  quem: mandaRelatorios,
  async executar({ caminho, relatorio, recorte, recado, ...pedido }, contexto) {
    const { ator, banco } = contexto
    const para = [...new Set(pedido.para)]
    recusarSe(recusaDosDestinatarios(para))
    const tipo = tipoDePapel(relatorio)
    // An unknown `relatorio` gives no `tipo` and is refused here too; below this point `tipo` is
    // known to exist.
    if (tipo?.modulo !== 'Financeiro' && tipo?.modulo !== 'BI')
      throw recusa('Este papel não é um relatório financeiro.')
    const anexo = await pdfEnviado(contexto, caminho, relatorio)
    if (!cabeNoEmail(anexo.bytes.length)) throw recusa(textoDoPdfGrande(anexo.bytes.length))

    // Só texto: o recado chega como foi escrito, e não vira marcação.
    const carta: Omit<Carta, 'para'> = {
      assunto: `Relatório: ${tipo.nome}`,
      texto: [`${ator.nome} enviou o relatório "${tipo.nome}", em anexo.`, recado, recorte.join('\n')]
        .filter(Boolean)
        .join('\n\n'),
      responderPara: ator.perfil?.email,
      anexos: [anexo],
    }
    // Uma carta para cada um: um destinatário não fica sabendo dos outros.
    const envios = await Promise.allSettled(
      para.map(email =>
        enviarAvisoOuRecusar(contexto, {
          ambiente: ator.orgId,
          aviso: 'financeiro.relatorio',
          motivo: `relatorio:${relatorio}`,
          carta,
          para: email,
        }),
      ),
    )
    // allSettled keeps the order of `para`, so index i pairs each address with its outcome.
    const receberam = para.filter((_, i) => envios[i]!.status === 'fulfilled')
    // When nobody received it, the first failure becomes the error of the call and no trail is
    // written.
    if (!receberam.length) throw envios.find(envio => envio.status === 'rejected')?.reason

    const lote = banco.lote()
    anotarAcaoNaTrilha(lote, ator, {
      colecao: 'relatorios',
      docId: relatorio,
      alvo: tipo.nome,
      resumo: `Enviado por e-mail para ${receberam.join(', ')} (${recorte.join(' · ')})`,
    })
    await banco.escrever(lote)
    // `parcial` exists in the answer only when someone was left out; the dialog turns it into a
    // warning.
    const faltaram = para.filter(email => !receberam.includes(email))
    return {
      em: agoraEmISO(),
      paraMascarado: mascarar(receberam),
      ...(faltaram.length > 0 && { parcial: `Não foi possível enviar para ${mascarar(faltaram)}.` }),
    }
  },
})
