/*
 * Shows a button that opens a dialog to e-mail a report as a PDF. The button keeps only the open
 * state; the dialog holds the addresses, the message, the error and the result of the sending. A
 * click checks the addresses first, then builds the HTML and hands it to enviarRelatorioPorEmail.
 * Once a result arrives, it takes the place of the form and the send button goes away.
 */
import { Mail } from 'lucide-react'
import { useState } from 'react'
import { dataHoraBrAs } from '@/data/calendario/textos'
import { lerEmails } from '@/data/texto/email'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto, CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { BotaoCancelar } from '@/data/ui/janelas/BotaoCancelar'
import { Janela } from '@/data/ui/janelas/Janela'
import { Botao } from '@/data/ui/pagina/Botao'
import { useAuth } from '@/sessao/contexto'
import { motivoDoErro } from '@/sessao/erros/frases'
import { mandaRelatorios } from '../../direitos'
import { MAXIMO_DE_DESTINATARIOS, MAXIMO_DO_RECADO, recusaDosDestinatarios } from './destinatarios'
import { enviarRelatorioPorEmail } from './envioDoRelatorio'

interface Props {
  /** O tipo do papel. */
  relatorio: string
  /**
   * The filters in words: joined under the dialog title and sent along with the request.
   */
  recorte: readonly string[]
  /**
   * A function, so the report's HTML is built only when someone really sends it, and as it stands
   * at that moment.
   */
  html: () => string
  /** Os endereços já sugeridos. */
  para?: string
}

/**
 * The dialog is mounted only while open, so closing it drops what was typed and the last result.
 */
export function EnviarRelatorioPorEmail({ disabled, ...relatorio }: Props & { disabled?: boolean }) {
  const { ator } = useAuth()
  const [aberta, setAberta] = useState(false)
  if (!ator || !mandaRelatorios(ator)) return null
  return (
    <>
      <Botao variante="secundario" icone={<Mail size={16} />} disabled={disabled} onClick={() => setAberta(true)}>
        Enviar por e-mail
      </Botao>
      {aberta && <JanelaDoEnvio {...relatorio} uid={ator.uid} aoFechar={() => setAberta(false)} />}
    </>
  )
}

function JanelaDoEnvio({
  relatorio,
  recorte,
  html,
  para = '',
  uid,
  aoFechar,
}: Props & { uid: string; aoFechar(): void }) {
  // `para` is only the starting value; a later change of the prop does not overwrite what the user
  // typed.
  const [enderecos, setEnderecos] = useState(para)
  const [recado, setRecado] = useState('')
  const [erro, setErro] = useState('')
  const { gravar, gravando: enviando } = useGravacao({ frase: motivoDoErro, mostrarErro: setErro })
  // Undefined until a sending succeeds; its presence switches the dialog from form to result.
  const [envio, setEnvio] = useState<Awaited<ReturnType<typeof enviarRelatorioPorEmail>>>()

  const { emails, tortos } = lerEmails(enderecos)
  // Malformed addresses are reported before the count, since `emails` leaves them out and the
  // count alone could look right or ask for an address already typed.
  const { erros, cobrarErros } = useErrosDoFormulario(() => ({
    enderecos: tortos.length ? `Confira o endereço: ${tortos.join(', ')}.` : recusaDosDestinatarios(emails),
  }))

  async function enviar() {
    // If this rejects, `envio` stays undefined and the form remains with its text, ready for
    // another try.
    setEnvio(await enviarRelatorioPorEmail({ html: html(), relatorio, recorte, para: emails, recado }, uid))
    return ''
  }

  return (
    <Janela
      open
      title="Enviar o relatório por e-mail"
      subtitulo={recorte.join(' · ')}
      alterada={envio ? false : undefined}
      aoFechar={aoFechar}
      footer={envio && <BotaoCancelar>Concluir</BotaoCancelar>}
      principal={
        !envio && {
          rotulo: 'Enviar',
          fazendo: 'Enviando…',
          gravando: enviando,
          // A true result from cobrarErros stops the chain, so nothing is sent while a field has
          // an error.
          aoClicar: () => cobrarErros() || gravar(enviar),
        }
      }
    >
      {envio ? (
        <Aviso papel="status" gravidade={envio.parcial ? 'atencao' : 'certo'}>
          Enviado para {envio.paraMascarado} em {dataHoraBrAs(envio.em)}. {envio.parcial}
        </Aviso>
      ) : (
        <div className="flex flex-col gap-4">
          <CampoForm
            label="Para"
            required
            error={erros.enderecos}
            hint={`Até ${MAXIMO_DE_DESTINATARIOS} e-mails, separados por vírgula.`}
          >
            <CampoTexto autoFocus inputMode="email" value={enderecos} aoMudar={setEnderecos} />
          </CampoForm>
          <CampoForm label="Recado" hint="Vai no corpo do e-mail, junto com o PDF.">
            <CaixaDeTexto maxLength={MAXIMO_DO_RECADO} value={recado} aoMudar={setRecado} />
          </CampoForm>
          {erro && (
            <Aviso papel="alert" gravidade="impede">
              {erro}
            </Aviso>
          )}
        </div>
      )}
    </Janela>
  )
}
