/*
 * Lets a person block their own portal access, with a confirmation before anything is sent. The
 * first button only opens the dialog; bloquear sends the request and, once it is accepted, calls
 * sair. A refusal closes the dialog and leaves its message on the page.
 */
import { useState } from 'react'
import { CabecalhoDaTela } from '../moldura/blocos/cabecalhos'
import { DialogoDoPortal } from '../moldura/blocos/DialogoDoPortal'
import { AvisoDoPortal, BotaoDoPortal } from '../moldura/blocos/kit'
import { usePortal } from '../moldura/contexto'
import { recusaDoPortal } from '../moldura/falhaDoPortal'

export function PerdiMeuCelular() {
  const { fonte, online, sair, subir } = usePortal()
  // Made once per mount by the lazy initialiser, so a second try after a failure carries the same
  // key as the first.
  const [chaveDoCliente] = useState(() => crypto.randomUUID())
  const [perguntando, setPerguntando] = useState(false)
  const [bloqueando, setBloqueando] = useState(false)
  const [erro, setErro] = useState('')
  const voltar = () => subir('pedir')

  async function bloquear() {
    setErro('')
    setBloqueando(true)
    try {
      await fonte.pedir({ acao: 'bloquearAcesso', chaveDoCliente })
      // bloqueando stays true on success, so the dialog's buttons are not released while the
      // person is being taken out.
      sair()
    } catch (falha) {
      setErro(recusaDoPortal(falha, 'bloquear'))
      // The message is drawn on the page and not in the dialog, so the dialog closes to let it be
      // read, and bloqueando is released to allow another try.
      setPerguntando(false)
      setBloqueando(false)
    }
  }
  return (
    <>
      <CabecalhoDaTela
        titulo="Perdi meu celular"
        apoio="O seu acesso ao portal é bloqueado agora, em todos os aparelhos."
        voltarPara="pedir"
      />
      <p>Ninguém entra mais, nem você, até o RH liberar. Só fecha este portal: o seu ponto continua igual.</p>
      {erro && (
        <AvisoDoPortal tom="grave" papel="alert">
          {erro}
        </AvisoDoPortal>
      )}
      <div className="flex flex-col gap-2 sm:flex-row">
        <BotaoDoPortal tipo="perigo" desligado={!online} aoClicar={() => setPerguntando(true)}>
          Bloquear meu acesso
        </BotaoDoPortal>
        <BotaoDoPortal tipo="segundo" aoClicar={voltar}>
          Voltar
        </BotaoDoPortal>
      </div>
      {perguntando && (
        <DialogoDoPortal
          titulo="Bloquear agora?"
          fechar={() => setPerguntando(false)}
          soBotao={bloqueando}
          rodape={
            <>
              <BotaoDoPortal tipo="perigo" ocupado={bloqueando} aoClicar={bloquear}>
                Sim, bloquear
              </BotaoDoPortal>
              <BotaoDoPortal tipo="segundo" desligado={bloqueando} aoClicar={() => setPerguntando(false)}>
                Voltar
              </BotaoDoPortal>
            </>
          }
        >
          Você sai do portal agora. Para voltar, fale com o RH: ele libera o seu acesso de novo.
        </DialogoDoPortal>
      )}
    </>
  )
}
