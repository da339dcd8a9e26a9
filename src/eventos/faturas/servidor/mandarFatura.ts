import type { Meios } from '@nuvem/servidor/funcoes/funcao'
import type { ClienteDeEvento } from '@/cadastro/clienteDeEvento'
import { enviarAviso, motivoPorExtenso, type PedidoDeAviso } from '@/comunicacao/avisar/servidor/enviarAviso'
import { mandarPorWhatsApp } from '@/comunicacao/avisar/servidor/mandarPorWhatsApp'
import { diaBr } from '@/data/calendario/textos'
import type { Folhas } from '@/data/pdf/servidor/escreverFolhas'
import { primeiroNome } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { motivoDoErro } from '@/sessao/erros/frases'
import { type BibliotecasDosEventos, emailEmUso } from '../../ajustes/bibliotecas'
import { envioDaFaturaDoContratante } from '../../casas/envioDaFatura'
import { lerNoite } from '../../noite/servidor/noiteNaMesa'
import { lerPresencas } from '../../noite/servidor/presencasDaNoite'
import { montarTermo } from '../../termo/servidor/termoNaMesa'
import { FRASE_DO_ACEITE } from '../../textos/modelosDeEmail'
import { preencherTexto } from '../../textos/preencherTexto'
import type { EventosConfig } from '../../tipos'
import type { FaturaDeEvento } from '../../tiposDaNoite'
import { saldoDaFaturaDeEvento } from '../fatura'
import { emissoraDaFatura } from '../faturaDeEventoComoFatura'
import type { RespostaDoFaturamento } from '../faturamentoAssinado'
import { comRecebimento } from './faturaNaMesa'
import { folhasDaFatura, folhasDoTermo } from './folhasDaFatura'

export const FINALIDADE_DO_LINK = 'fatura-de-evento'
const DIAS_DO_LINK = 365

const nomeDoArquivo = (titulo: string) => `${titulo.replace(/[^\p{L}\p{N}]+/gu, '-')}.pdf`

export async function pdfDasFolhas(
  { trabalhos }: Pick<Meios, 'trabalhos'>,
  ambiente: string,
  folhas: Folhas & { titulo: string },
) {
  const bytes = await trabalhos.fazer<typeof import('@/data/pdf/servidor/pdfDeFolhas.trabalho')>(
    'pdfDeFolhas',
    folhas,
    { ambiente },
  )
  return { nome: nomeDoArquivo(folhas.titulo), bytes, tipo: 'application/pdf' }
}

/** O termo sai sem valores: a fatura já os leva. */
async function termosDaFatura({ banco, trabalhos }: Meios, ambiente: string, { eventoIds }: FaturaDeEvento) {
  const termos = await banco.transacao(async t => {
    const lidos = []
    for (const id of eventoIds) {
      const evento = await lerNoite(t, ambiente, id)
      if (evento) lidos.push(await montarTermo(t, ambiente, evento, await lerPresencas(t, ambiente, id)))
    }
    return lidos
  })
  return Promise.all(termos.map(termo => pdfDasFolhas({ trabalhos }, ambiente, folhasDoTermo(termo))))
}

interface Contatos {
  fatura: FaturaDeEvento
  contatos: NonNullable<ClienteDeEvento['contatos']>
  chave: string
  /** O do link da fatura. */
  caminho: string
}

async function avisarContatos(
  meios: Meios,
  comum: Pick<PedidoDeAviso, 'ambiente' | 'aviso'>,
  { fatura, contatos, chave, caminho }: Contatos,
): Promise<void> {
  for (const { id, nome, whatsapp, recebeFatura } of contatos)
    if (recebeFatura)
      await mandarPorWhatsApp(meios, {
        ...comum,
        chave: `fatura-evento:${fatura.id}:${id}:${chave}`,
        para: { nome, telefone: whatsapp },
        valores: [
          primeiroNome(nome),
          fatura.emissor.nome,
          fatura.numero,
          formatarCentavos(fatura.totalCentavos),
          diaBr(fatura.dataVencimento),
        ],
        botao: caminho,
        origem: { colecao: 'eventos_faturas', id: fatura.id },
      })
}

function cartaDaFatura(
  fatura: FaturaDeEvento,
  modelo: ReturnType<typeof emailEmUso>,
  link: string,
  temEndereco: boolean,
) {
  const saldo = saldoDaFaturaDeEvento(fatura)
  const variaveis = {
    empresa: fatura.emissor.nome,
    casa: fatura.clienteNome,
    numero: fatura.numero,
    data:
      fatura.periodoDe === fatura.periodoAte
        ? diaBr(fatura.periodoDe)
        : `${diaBr(fatura.periodoDe)} a ${diaBr(fatura.periodoAte)}`,
    evento: [...new Set(fatura.itens.map(({ eventoNome }) => eventoNome))].join(', '),
    pessoas: fatura.itens.reduce((soma, { quantidade }) => soma + quantidade, 0),
    total: formatarCentavos(fatura.totalCentavos),
    // Quem já pagou uma parte não a paga outra vez.
    falta: saldo > 0 && saldo < fatura.totalCentavos ? `Falta pagar: ${formatarCentavos(saldo)}` : '',
    vencimento: diaBr(fatura.dataVencimento),
    link,
  }
  const partes = [
    fatura.semAceite ? modelo.corpo.replace(FRASE_DO_ACEITE, '') : modelo.corpo,
    `Total: {{total}}\n{{falta}}\nVencimento: {{vencimento}}`,
    temEndereco && 'Veja a fatura e copie o código Pix aqui:\n{{link}}',
    modelo.despedida,
  ].flatMap(texto => (texto ? [preencherTexto(texto, variaveis)] : []))
  return { assunto: preencherTexto(modelo.assunto, variaveis), texto: partes.join('\n\n') }
}

/** Manda a fatura a quem a recebe na casa, com o termo de cada noite se ela o quer. Nunca lança. */
export async function mandarFatura(
  meios: Meios,
  ambiente: string,
  fatura: FaturaDeEvento,
  /** Repetida, ninguém recebe outra carta. */
  chave: string,
): Promise<NonNullable<RespostaDoFaturamento['email']>> {
  const { banco, links, ajustes } = meios
  const raiz = `orgs/${ambiente}`
  try {
    const [cliente, cfg, bibliotecas] = await Promise.all([
      fatura.clienteId ? banco.ler<ClienteDeEvento>(`${raiz}/eventos_clientes/${fatura.clienteId}`) : null,
      banco.ler<EventosConfig>(`${raiz}/config/eventos`),
      banco.ler<BibliotecasDosEventos>(`${raiz}/config/eventos_modelos`),
    ])
    const token = await links.criar({ ambiente, finalidade: FINALIDADE_DO_LINK, alvo: fatura.id }, DIAS_DO_LINK)
    const caminho = `${ambiente}/${fatura.id}/${token}`
    const comum = { ambiente, aviso: 'eventos.fatura' as const }
    await avisarContatos(meios, comum, { fatura, contatos: cliente?.contatos ?? [], chave, caminho })
    const para = cliente?.email?.trim()
    if (!para) return { enviado: false, motivo: 'casa-sem-email' }

    const link = `${ajustes.enderecoPublico ?? ''}/fatura-evento/${caminho}`
    const carta = cartaDaFatura(fatura, emailEmUso(bibliotecas, 'fatura'), link, !!ajustes.enderecoPublico)
    const anexos = [await pdfDasFolhas(meios, ambiente, folhasDaFatura(await comRecebimento(banco, ambiente, fatura)))]
    if (envioDaFaturaDoContratante(cliente, cfg).levaTermo)
      anexos.push(...(await termosDaFatura(meios, ambiente, fatura)))
    const desfecho = await enviarAviso(meios, {
      ...comum,
      chave: `fatura-evento:${fatura.id}:${chave}`,
      motivo: `fatura:${fatura.numero}`,
      origem: { colecao: 'eventos_faturas', id: fatura.id },
      empresaId: emissoraDaFatura(fatura),
      para,
      carta: { ...carta, anexos },
    })
    return desfecho.ok ? { enviado: true, para } : { enviado: false, motivo: motivoPorExtenso(desfecho.motivo) }
  } catch (erro) {
    console.warn(`[eventos] a fatura ${fatura.numero} não foi mandada`, erro)
    return { enviado: false, motivo: motivoDoErro(erro) }
  }
}
