import { type ComponentProps, type ReactNode, useState } from 'react'
import { mensagemDaRecusa } from '@/sessao/erros/frases'
import { Aviso } from '../avisos/Aviso'
import { useToast } from '../avisos/toasts'
import { Botao } from '../pagina/Botao'
import { BotaoCancelar } from './BotaoCancelar'
import { Janela } from './Janela'

interface GestoDaJanela {
  rotulo: string
  oQueSeFazia: string
  /** Responde o aviso do que foi feito, e a janela se fecha; o que lançar fica escrito nela. */
  fazer: () => Promise<string | undefined>
}

interface Props extends Pick<ComponentProps<typeof Janela>, 'title' | 'subtitulo' | 'size'> {
  principal: GestoDaJanela
  outro?: GestoDaJanela | false
  fraseDoErro?: typeof mensagemDaRecusa
  aoFechar: () => void
  children: ReactNode
}

export function JanelaDeAcao({
  principal,
  outro,
  fraseDoErro = mensagemDaRecusa,
  aoFechar,
  children,
  ...janela
}: Props) {
  const notificar = useToast()
  const [ocupada, setOcupada] = useState(false)
  const [erro, setErro] = useState('')

  async function agir({ fazer, oQueSeFazia }: GestoDaJanela) {
    setOcupada(true)
    setErro('')
    try {
      const feito = await fazer()
      if (!feito) return
      notificar(feito)
      aoFechar()
    } catch (falha) {
      setErro(fraseDoErro(falha, oQueSeFazia))
    } finally {
      setOcupada(false)
    }
  }

  const rodape = (
    <>
      {erro && (
        <Aviso gravidade="impede" papel="alert" className="w-full">
          {erro}
        </Aviso>
      )}
      <BotaoCancelar variante="fantasma" />
      {outro && (
        <Botao variante="secundario" disabled={ocupada} onClick={() => agir(outro)}>
          {outro.rotulo}
        </Botao>
      )}
      <Botao disabled={ocupada} onClick={() => agir(principal)}>
        {principal.rotulo}
      </Botao>
    </>
  )
  return (
    <Janela open {...janela} salvando={ocupada} onClose={aoFechar} footer={rodape}>
      <div className="flex flex-col gap-4 text-sm text-slate-700">{children}</div>
    </Janela>
  )
}
