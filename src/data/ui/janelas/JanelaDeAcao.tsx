import { type ComponentProps, type ReactNode, useState } from 'react'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { Aviso } from '../avisos/Aviso'
import { useGravacao } from '../avisos/useGravacao'
import { useEsperaDaRede } from '../formulario/useEsperaDaRede'
import { Botao } from '../pagina/Botao'
import { BotaoCancelar } from './BotaoCancelar'
import { Janela } from './Janela'

interface GestoDaJanela {
  rotulo: string
  /** O que o botão diz enquanto se espera: "Gravando…". */
  fazendo?: string
  oQueSeFazia: string
  /** Ainda falta uma conta de que o gesto precisa: o botão espera por ela. */
  espera?: boolean
  /** Responde o aviso do que foi feito, e a janela se fecha; o que lançar fica escrito nela. */
  fazer: () => Promise<string | undefined>
}

interface Props extends Pick<ComponentProps<typeof Janela>, 'title' | 'subtitulo' | 'size' | 'alterada'> {
  /** Falso para quem só pode ler o que ela mostra, e só a fecha. */
  principal: GestoDaJanela | false
  outro?: GestoDaJanela | false
  /** Onde "Cancelar" se leria como a própria ação. */
  sair?: string
  fraseDoErro?: (erro: unknown, oQueSeFazia: string) => string
  aoFechar: () => void
  children: ReactNode
}

export function JanelaDeAcao({
  principal,
  outro,
  sair,
  fraseDoErro = mensagemDeErro,
  aoFechar,
  children,
  ...janela
}: Props) {
  const [erro, setErro] = useState('')
  const { gravar, gravando } = useGravacao({ frase: fraseDoErro, mostrarErro: setErro })

  async function agir({ fazer, oQueSeFazia }: GestoDaJanela) {
    if (await gravar(async () => (await fazer()) ?? null, oQueSeFazia)) aoFechar()
  }

  const rodape = (
    <>
      {erro && (
        <Aviso gravidade="impede" papel="alert" className="w-full">
          {erro}
        </Aviso>
      )}
      <span role="status" className="mr-auto text-sm text-amber-800">
        {useEsperaDaRede(gravando)}
      </span>
      <BotaoCancelar variante="fantasma">{principal ? sair : 'Fechar'}</BotaoCancelar>
      {outro && (
        <Botao variante="secundario" disabled={gravando} onClick={() => agir(outro)}>
          {outro.rotulo}
        </Botao>
      )}
      {principal && (
        <Botao disabled={gravando || principal.espera} onClick={() => agir(principal)}>
          {(gravando && principal.fazendo) || principal.rotulo}
        </Botao>
      )}
    </>
  )
  return (
    <Janela open {...janela} salvando={gravando} aoFechar={aoFechar} footer={rodape}>
      <div className="flex flex-col gap-4 text-sm text-slate-700">{children}</div>
    </Janela>
  )
}
