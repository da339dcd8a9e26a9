/*
 * Signs with a certificate file picked on the device. assinar opens the file with its password,
 * has the server prepare the document for those certificates, signs the returned content through
 * the opened certificate and sends the signature back to be checked. The requests carry the
 * certificates and the signature, not the file or the password. Progress is shown from andamento,
 * while usePasso supplies the busy state and the message.
 */
import { Lock } from 'lucide-react'
import { type ChangeEvent, useRef, useState } from 'react'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { BotaoPrincipal, BotaoSecundario } from '../assinar/pecas/botoes'
import type { PropsDaDigital } from './PassoDigital'
import { usePasso } from './usePasso'

/** A chave assina neste aparelho, e some dele quando o passo acaba. */
export function CertificadoA1({ vista: { sessao }, cor, pedir, aoConcluir, ...saidas }: PropsDaDigital) {
  const seletor = useRef<HTMLInputElement>(null)
  const [arquivo, setArquivo] = useState<File | null>(null)
  const [senha, setSenha] = useState('')
  const [andamento, setAndamento] = useState('')
  const { ocupado, mensagem, setMensagem, tentar } = usePasso(saidas)

  function escolher({ target }: ChangeEvent<HTMLInputElement>) {
    const [escolhido] = target.files ?? []
    // Lets the same file be chosen again; an empty pick keeps the earlier choice.
    target.value = ''
    if (!escolhido) return
    setArquivo(escolhido)
    setMensagem('')
  }

  async function assinar() {
    if (!arquivo) return setMensagem('Escolha o arquivo do certificado.')
    // Starts as a no-op because the step can fail before there is an open certificate to forget.
    let esquecer = () => {}
    await tentar(async () => {
      setAndamento('Abrindo o certificado neste aparelho…')
      // Loaded on demand, so the certificate code is fetched when somebody signs.
      const { abrirCertificado } = await import('./certificadoNoNavegador')
      const aberto = await abrirCertificado(new Uint8Array(await arquivo.arrayBuffer()), senha)
      esquecer = aberto.esquecer
      // Dropped as soon as the file opens. If opening fails this is not reached and the password
      // stays in the field to be corrected; a later failure means typing it again.
      setSenha('')
      setAndamento(`Conferindo o certificado de ${aberto.titular}…`)
      const { certificados } = aberto
      const { paraAssinar, preparoId } = await pedir({ acao: 'digitalPreparar', sessao, certificados })
      setAndamento('Assinando…')
      const assinatura = await aberto.assinar(paraAssinar)
      setAndamento('Conferindo a assinatura…')
      // preparoId ties the signature to what was prepared above, so the certificates sent are the
      // same ones.
      const { titular, ac } = await pedir({ acao: 'digitalConcluir', sessao, preparoId, assinatura, certificados })
      aoConcluir({ titular, ac, como: 'certificado-arquivo' })
    })
    // Outside the step so that it covers a failed one too; this relies on tentar handling the
    // error instead of rejecting.
    esquecer()
    setAndamento('')
  }

  return (
    <>
      <p className="flex items-start gap-2 text-slate-700">
        <Lock aria-hidden size={18} className="mt-1 shrink-0" />O arquivo e a senha não saem deste aparelho: só a
        assinatura é enviada.
      </p>
      <input
        ref={seletor}
        id="arquivo-certificado"
        type="file"
        accept=".pfx,.p12,application/x-pkcs12"
        aria-label="Arquivo do certificado"
        className="hidden"
        onChange={escolher}
      />
      <BotaoSecundario desligado={ocupado} onClick={() => seletor.current?.click()}>
        {arquivo ? `Arquivo: ${arquivo.name}` : 'Escolher o arquivo do certificado'}
      </BotaoSecundario>
      <CampoForm label="Senha do certificado">
        <CampoTexto
          type="password"
          value={senha}
          aoMudar={setSenha}
          autoComplete="new-password"
          spellCheck={false}
          disabled={ocupado}
        />
      </CampoForm>
      {mensagem && (
        <Aviso gravidade="impede" papel="alert" className="text-base!">
          {mensagem}
        </Aviso>
      )}
      <p aria-live="polite" className="text-slate-700 empty:hidden">
        {andamento}
      </p>
      <BotaoPrincipal cor={cor} desligado={!arquivo || !senha} ocupado={ocupado} onClick={assinar}>
        Assinar com o certificado
      </BotaoPrincipal>
    </>
  )
}
