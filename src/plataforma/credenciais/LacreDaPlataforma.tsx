/*
 * Shows the platform's sealing certificate and lets the team delete it or send another. The outer
 * component owns the reading and hands its children `lerDeNovo`, which they call once the server
 * has accepted a change. Sending may take two rounds: the server can answer with the certificate's
 * details and a question, and the same file and password are then sent again with the acceptance
 * set. In between, the password is kept only in the pending confirmation, no longer in the field.
 */
import { type FormEvent, useState } from 'react'
import { diaBr } from '@/data/calendario/textos'
import { useLeitura } from '@/data/leituras/useLeitura'
import { blobEmBase64 } from '@/data/pdf/entrega'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { Botao } from '@/data/ui/pagina/Botao'
import { Cartao, CartaoTitulo } from '@/data/ui/pagina/Cartao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { SeloDoEstado } from '../situacao/SeloDoEstado'
import { pedirAoLacre } from './chamadas'
import { type ConfirmacaoDoLacre, linhaDoLacre, MAIOR_CERTIFICADO, type SituacaoDoLacre } from './lacre'

/**
 * Missing data is dropped instead of shown blank: with a holder and a date but no CNPJ, two
 * entries remain. The deletion dialog and `Detalhes` share this list.
 */
const detalhesDo = ({ titular, cnpjFormatado, validade }: ConfirmacaoDoLacre['lido']) =>
  [
    { rotulo: 'Titular', valor: titular ?? '' },
    { rotulo: 'CNPJ', valor: cnpjFormatado ?? '' },
    { rotulo: 'Válido até', valor: validade ? diaBr(validade) : '' },
  ].filter(({ valor }) => valor)

const Detalhes = (lido: ConfirmacaoDoLacre['lido']) => (
  <p className="flex flex-wrap gap-x-4 gap-y-1 text-sm text-slate-900">
    {detalhesDo(lido).map(({ rotulo, valor }) => (
      <span key={rotulo}>
        <span className="text-slate-600">{rotulo}</span> {valor}
      </span>
    ))}
  </p>
)

/** O certificado com que a plataforma fecha os documentos assinados de todos os clientes. */
export function LacreDaPlataforma() {
  const [vez, setVez] = useState(0)
  const { atual, ultimoValor } = useLeitura(String(vez), () => pedirAoLacre({ acao: 'situacao' }))
  // Raising the key from 0 to 1 triggers a new reading, both for the retry button and after a
  // change.
  const lerDeNovo = () => setVez(vez + 1)
  if (atual?.erro)
    return (
      <ErroComTentar
        mensagem={`Não consegui ler: ${mensagemDeErro(atual.erro, 'ler a situação do certificado')}`}
        aoTentar={lerDeNovo}
      />
    )
  if (!ultimoValor) return <Esqueleto linhas={2} altura="h-12" />
  return (
    <>
      <CertificadoGuardado situacao={ultimoValor.situacao} aoApagar={lerDeNovo} />
      <EnvioDoCertificado aoGuardar={lerDeNovo} />
    </>
  )
}

function CertificadoGuardado({ situacao, aoApagar }: { situacao: SituacaoDoLacre; aoApagar: () => void }) {
  const { gravar, gravando } = useGravacao()
  const { estado, texto } = linhaDoLacre(situacao)
  async function apagar() {
    // The certificate's details go into the question so that the person sees which one would be
    // lost.
    const confirmou = await pedirConfirmacao({
      titulo: 'Apagar o certificado da plataforma?',
      tom: 'perigo',
      mensagem:
        'Os documentos já lacrados continuam lacrados. Os próximos documentos concluídos, em todos os ambientes, saem sem o lacre ICP-Brasil até você enviar outro certificado.',
      detalhes: detalhesDo(situacao),
      aviso:
        'O certificado guardado sai do cofre e não volta. Para lacrar de novo, será preciso enviar o .pfx e a senha outra vez.',
      confirmar: 'Apagar o certificado',
      cancelar: 'Manter',
    })
    if (!confirmou) return
    await gravar(async () => {
      await pedirAoLacre({ acao: 'apagar' })
      // Reached only if the deletion went through, so a failure leaves the card showing the
      // certificate as still stored.
      aoApagar()
      return 'Certificado apagado.'
    }, 'apagar o certificado')
  }
  return (
    <Cartao>
      <CartaoTitulo
        acoes={
          situacao.guardado && (
            <Botao variante="escritorio" disabled={gravando} onClick={apagar}>
              Apagar o certificado
            </Botao>
          )
        }
      >
        Certificado guardado
      </CartaoTitulo>
      <div className="flex flex-col gap-2">
        <SeloDoEstado estado={estado}>{texto}</SeloDoEstado>
        <Detalhes {...situacao} />
      </div>
    </Cartao>
  )
}

function EnvioDoCertificado({ aoGuardar }: { aoGuardar: () => void }) {
  const [arquivo, setArquivo] = useState<File>()
  const [senha, setSenha] = useState('')
  const [erro, setErro] = useState('')
  // A senha já saiu da tela; quem confirma o mesmo arquivo não a digita outra vez.
  const [confirmacao, setConfirmacao] = useState<(ConfirmacaoDoLacre & { senha: string }) | null>(null)
  // O campo do arquivo só se esvazia sendo outro.
  const [envio, setEnvio] = useState(0)
  // Failures go to `erro`, which is drawn as a notice inside this card.
  const { gravar, gravando } = useGravacao({ mostrarErro: setErro })

  // The password is a parameter, hiding the state of the same name, because the second round must
  // send the one saved in `confirmacao` when the field is already empty.
  const enviar = (senha: string, aceitarCnpjDiferente: boolean) =>
    gravar(async () => {
      if (!arquivo) return null
      // Checked before the file is read and converted, and before the password is cleared, so
      // choosing a smaller file does not mean typing it again.
      if (arquivo.size > MAIOR_CERTIFICADO)
        throw new Error('Este arquivo é grande demais para um certificado A1 (.pfx).')
      const pfxBase64 = await blobEmBase64(arquivo)
      // Clears only the field; the request below still uses the parameter. After a refusal the
      // person types the password again but keeps the chosen file.
      setSenha('')
      const { precisaConfirmar, lido, aviso } = await pedirAoLacre({
        acao: 'enviar',
        pfxBase64,
        senha,
        aceitarCnpjDiferente,
      })
      // Nothing is announced as saved in this case. The file stays selected, since the
      // confirmation button sends it again.
      if (precisaConfirmar && lido) {
        setConfirmacao({ texto: aviso ?? '', lido, senha })
        return null
      }
      setConfirmacao(null)
      setArquivo(undefined)
      // The number is the file input's `key`: going from 0 to 1 makes React mount a new, empty
      // input. Clearing `arquivo` alone would leave the old file name on screen.
      setEnvio(envio + 1)
      // Makes the parent read again, so the card above shows the new certificate.
      aoGuardar()
      return 'Certificado guardado. Os próximos documentos concluídos saem lacrados com ICP-Brasil, em todos os ambientes.'
    }, 'guardar o certificado')

  const aoEscolher = (escolhido: File | undefined) => {
    setArquivo(escolhido)
    // A pending question belongs to the file chosen before. Left open, its button would send the
    // new file with the old password and with the CNPJ difference already accepted.
    setConfirmacao(null)
  }
  return (
    <Cartao>
      <CartaoTitulo>Enviar um certificado</CartaoTitulo>
      <form
        className="flex flex-wrap items-end gap-3"
        onSubmit={(gesto: FormEvent) => {
          gesto.preventDefault()
          // The form's own button never accepts a different CNPJ; only the answer to the question
          // sends `true`.
          void enviar(senha, false)
        }}
      >
        <CampoForm label="Arquivo A1 (.pfx ou .p12)" className="w-80 max-w-full">
          <CampoTexto
            key={envio}
            type="file"
            accept=".pfx,.p12"
            onChange={({ target }) => aoEscolher(target.files?.[0])}
          />
        </CampoForm>
        <CampoForm label="Senha do certificado" className="w-56 max-w-full">
          <CampoTexto type="password" autoComplete="new-password" value={senha} aoMudar={setSenha} />
        </CampoForm>
        <Botao type="submit" disabled={!arquivo || gravando}>
          {gravando ? 'Enviando…' : 'Enviar o certificado'}
        </Botao>
      </form>
      {erro && (
        <Aviso gravidade="impede" papel="alert" className="mt-3">
          {erro}
        </Aviso>
      )}
      {confirmacao && (
        <Aviso
          papel="alert"
          className="mt-3"
          acoes={
            <>
              <Botao variante="escritorio" disabled={gravando} onClick={() => void enviar(confirmacao.senha, true)}>
                Usar mesmo assim
              </Botao>
              <Botao variante="escritorio" disabled={gravando} onClick={() => setConfirmacao(null)}>
                Não usar
              </Botao>
            </>
          }
        >
          <p>{confirmacao.texto}</p>
          <Detalhes {...confirmacao.lido} />
        </Aviso>
      )}
    </Cartao>
  )
}
