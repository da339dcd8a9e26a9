/*
 * Renders one button per cloud provider and sends the signer to the site of the one clicked. The
 * click asks the server for the address, stores the way back and only then leaves, since nothing
 * in the component's state survives the navigation.
 */
import { useState } from 'react'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { BotaoPrincipal } from '../assinar/pecas/botoes'
import type { PropsDaDigital } from './PassoDigital'
import { usePasso } from './usePasso'
import { guardarVolta } from './voltaDaNuvem'

const SEM_VOLTA =
  'Este navegador não deixa guardar a volta do provedor (aba anônima?). Use o arquivo do certificado ou outro navegador.'

export function CertificadoNaNuvem({ link, vista: { sessao, eu }, cor, pedir, ...saidas }: PropsDaDigital) {
  // Only tells which button shows as busy; desligado looks at ocupado alone, so the other buttons
  // are blocked during a request too.
  const [escolhido, setEscolhido] = useState('')
  const { ocupado, mensagem, setMensagem, tentar } = usePasso(saidas)

  const ir = (psc: string) => {
    setEscolhido(psc)
    return tentar(async () => {
      const { url } = await pedir({ acao: 'digitalNuvemIniciar', sessao, psc })
      // RetornoDoCertificado needs this note to find the document and the session again. If it
      // cannot be stored, the person stays here.
      if (guardarVolta({ ...link, sessao, em: Date.now() })) window.location.assign(url)
      else setMensagem(SEM_VOLTA)
    })
  }
  return (
    <>
      <p>Você vai para o site do seu certificado, entra com o seu login e volta para cá sozinho.</p>
      {mensagem && (
        <Aviso gravidade="impede" papel="alert" className="text-base!">
          {mensagem}
        </Aviso>
      )}
      {eu.provedoresDeNuvem.map(({ id, nome }) => (
        <BotaoPrincipal
          key={id}
          cor={cor}
          ocupado={ocupado && id === escolhido}
          desligado={ocupado}
          onClick={() => ir(id)}
        >
          Assinar com {nome}
        </BotaoPrincipal>
      ))}
    </>
  )
}
