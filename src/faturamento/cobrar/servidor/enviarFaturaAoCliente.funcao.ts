/*
 * E-mails one issued invoice to its client and records the attempt on the invoice. The handler
 * loads the invoice within the actor's reach, gathers the uploaded PDF and the fiscal note files,
 * picks the recipient, and has cartaDeCobranca write the text. enviarEAnotar then receives the
 * finished letter together with anotarEnvio, the callback that stores the outcome. The refusal of
 * an invoice not yet issued comes before the PDF is fetched, so nothing is sent or recorded in
 * that case.
 */
import { recusa } from '@nuvem/comum/erros'
import type { Banco } from '@nuvem/servidor/banco'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { destinoDoEnvio } from '@/cadastro/clientes/contatosDoCliente'
import { lerClienteComContatos } from '@/cadastro/clientes/servidor/lerClienteComContatos'
import {
  caminhoDoPdf,
  type EnvioAnotado,
  enviarEAnotar,
  pdfEnviado,
} from '@/comunicacao/avisar/servidor/enviarAoCliente'
import { hoje } from '@/data/calendario/fuso'
import { umId } from '@/data/servidor/umId'
import { comPontoFinal } from '@/data/texto/basico'
import { atorPode } from '@/sessao/permissoes/ator'
import { cuidaDoFaturamento } from '../../direitos'
import { comoLista } from '../../fatura/leitura'
import { foiFaturada } from '../../fatura/situacaoDaFatura'
import { porNaMesa } from '../../servidor/faturaNaMesa'
import type { Contrato, Fatura } from '../../tipos'
import { ENVIO_DA_FATURA } from '../agrupada/juntar'
import { doClienteNoContrato } from '../doClienteNoContrato'
import { faturaNoDiaPrevisto } from '../recebimento'
import { anexosDaNota, cartaDeCobranca, lerEmissores } from './cartaAoCliente'

const anotarEnvio = (banco: Banco, caminho: `${string}/faturas/${string}`) => (envio: EnvioAnotado) =>
  banco.transacao(async t => {
    // Reads the invoice again inside the transaction, so the new entry joins the current list and
    // not the one loaded before sending. If the invoice has vanished meanwhile, nothing is
    // written.
    const fatura = await t.ler<Fatura>(caminho)
    if (fatura) t.atualizar(caminho, { envios: [...comoLista(fatura.envios), envio] })
  })

export default funcao({
  entrada: z.object({ faturaId: umId, caminho: caminhoDoPdf }),
  quem: ator => cuidaDoFaturamento(ator) && atorPode(ator, 'editar'),
  async executar({ faturaId, caminho }, contexto) {
    const { banco, ator } = contexto
    const { fatura, raiz } = await banco.transacao(t => porNaMesa(t, ator, faturaId))
    if (!foiFaturada(fatura)) throw recusa('Só a fatura emitida vai ao cliente.')
    const numero = fatura.numero || fatura.id
    const anexos = [
      await pdfEnviado(contexto, caminho, `Fatura-${numero}`),
      ...(await anexosDaNota(banco, raiz, faturaId)),
    ]
    const cliente = await lerClienteComContatos(banco, raiz, fatura.clienteId)
    const contrato = fatura.contratoId ? await banco.ler<Contrato>(`${raiz}/contratos/${fatura.contratoId}`) : null
    // The contract's e-mail takes priority only while the contract still belongs to the invoice's
    // client; otherwise the client's own contacts decide.
    const prioritarios = [doClienteNoContrato(contrato, fatura.clienteId)?.faturamento?.email ?? '']
    const destino = destinoDoEnvio(cliente, ENVIO_DA_FATURA, { prioritarios })
    const carta = cartaDeCobranca(
      {
        assunto: `Fatura ${numero}`,
        abertura: `Olá, ${comPontoFinal(cliente?.nome)}\n\nSegue em anexo a fatura ${numero}${fatura.descricao ? ` (${fatura.descricao})` : ''}.`,
      },
      faturaNoDiaPrevisto(fatura, hoje()),
      await lerEmissores(banco, raiz),
    )
    const feito = await enviarEAnotar(
      contexto,
      {
        aviso: 'financeiro.fatura-cliente',
        origem: { colecao: 'faturas', id: faturaId },
        destino,
        carta: { ...carta, anexos },
      },
      anotarEnvio(banco, `${raiz}/faturas/${faturaId}`),
    )
    // The origin is 'contrato' only when the first sector of the destination is the contract;
    // everything else is reported as 'cliente', even an empty list.
    return {
      ...feito,
      origemDoEmail: destino.porSetor[0]?.setor === 'contrato' ? ('contrato' as const) : ('cliente' as const),
    }
  },
})
