/*
 * Sends an issued letter to the client by e-mail with its PDF attached. The letter is checked
 * first, then the uploaded PDF is fetched as an attachment and the client is read to find the
 * destination. enviarEAnotar receives the message together with a callback that writes the outcome
 * into the letter's envioAoCliente field.
 */
import { recusa } from '@nuvem/comum/erros'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { destinoDoEnvio } from '@/cadastro/clientes/contatosDoCliente'
import { lerClienteComContatos } from '@/cadastro/clientes/servidor/lerClienteComContatos'
import { caminhoDoPdf, enviarEAnotar, pdfEnviado } from '@/comunicacao/avisar/servidor/enviarAoCliente'
import { diaBr } from '@/data/calendario/textos'
import { comPontoFinal } from '@/data/texto/basico'
import type { CartaDeApresentacao } from '../../tipos'
import { podeMexerNasCartas } from '../direitos'
import { ENVIO_DAS_CARTAS } from '../envio/envioDasCartas'
import { numeroDaCarta } from '../motivosDaCarta'
import { caminhoDaCarta, cartaNaMesa } from './cartaNaMesa'

/**
 * Builds the body from the copies kept in the letter, in paragraphs parted by blank lines. With
 * aosCuidados empty the greeting uses the client's name, and an empty posto falls back to that
 * name too.
 */
const textoDaCarta = ({ numero, destinatario, pessoa, inicio, horario, empresa }: CartaDeApresentacao): string =>
  [
    `Olá, ${comPontoFinal(destinatario.aosCuidados || destinatario.nome)}`,
    `Segue em anexo a carta de apresentação nº ${numeroDaCarta(numero)}, de ${pessoa.nome}${pessoa.funcao ? ` (${pessoa.funcao})` : ''}.`,
    `Posto: ${destinatario.posto || destinatario.nome}\nA partir de: ${diaBr(inicio)}\nHorário: ${horario}`,
    `Atenciosamente,\n${empresa.nome}`,
  ].join('\n\n')

export default funcao({
  entrada: z.object({ cartaId: z.string().regex(/^\d{1,9}$/), caminho: caminhoDoPdf }),
  quem: podeMexerNasCartas,
  async executar({ cartaId, caminho }, contexto) {
    const { banco, ator } = contexto
    const carta = await cartaNaMesa(banco, ator, cartaId)
    if (carta.situacao !== 'emitida') throw recusa('Esta carta está cancelada — não vai ao cliente.')
    // Must come before textoDaCarta, which reads pessoa.nome and would throw on a letter whose
    // person was erased.
    if (!carta.pessoa) throw recusa('A pessoa desta carta foi apagada do sistema — não há o que mandar.')
    const numero = numeroDaCarta(carta.numero)
    const anexo = await pdfEnviado(contexto, caminho, `Carta-de-apresentacao-${numero}`)
    // The destination comes from the client's record as read now, while the names in the text are
    // those stored in the letter.
    const cliente = await lerClienteComContatos(banco, `orgs/${ator.orgId}`, carta.clienteId)
    return enviarEAnotar(
      contexto,
      {
        aviso: ENVIO_DAS_CARTAS,
        origem: { colecao: 'cartas_apresentacao', id: cartaId },
        destino: destinoDoEnvio(cliente, ENVIO_DAS_CARTAS),
        carta: {
          // O assunto fica no histórico dos e-mails, mesmo depois de a pessoa ser apagada do sistema: vai sem o nome dela.
          assunto: `Carta de apresentação nº ${numero} — ${carta.destinatario.posto || carta.destinatario.nome}`,
          texto: textoDaCarta(carta),
          responderPara: carta.empresa.email || undefined,
          anexos: [anexo],
        },
      },
      envioAoCliente => banco.atualizar(caminhoDaCarta(ator, cartaId), { envioAoCliente }),
    )
  },
})
