import type { ComponentProps, ReactNode } from 'react'
import { useTemServidor } from '../../offline/useTemServidor'
import { useEsperaDaRede } from '../formulario/useEsperaDaRede'
import { Botao } from '../pagina/Botao'
import { BotaoCancelar } from './BotaoCancelar'

/** O botão que conclui, com o que mais um `Botao` tem. */
export interface BotaoPrincipal extends Pick<ComponentProps<typeof Botao>, 'disabled' | 'icone' | 'variante'> {
  rotulo: ReactNode
  /** O que diz enquanto grava. */
  fazendo?: ReactNode
  gravando?: boolean
  aoClicar: () => void
}

export interface BotoesDaJanela {
  /** O botão que conclui; antes dele vai o que larga. */
  principal?: BotaoPrincipal | false
  /** Em vez de "Cancelar". */
  sair?: string
}

interface Props extends BotaoPrincipal, Pick<BotoesDaJanela, 'sair'> {
  /** Em vez de fechar a janela em que está. */
  aoCancelar?: () => void
  /** O que vem antes dos dois. */
  children?: ReactNode
}

/** O pé de uma janela ou de um formulário; quando demora, diz por quê. */
export const DoisBotoes = ({
  rotulo,
  fazendo = 'Salvando…',
  gravando = false,
  disabled,
  aoClicar,
  sair,
  aoCancelar,
  children,
  ...doBotao
}: Props) => (
  <>
    {children}
    <span role="status" className="mr-auto text-sm text-amber-800">
      {useEsperaDaRede(gravando)}
    </span>
    {/* Sem internet a espera pode durar horas: a janela pergunta a quem quer sair dela. */}
    <BotaoCancelar disabled={(useTemServidor() || !!aoCancelar) && gravando} onClick={aoCancelar}>
      {sair}
    </BotaoCancelar>
    <Botao {...doBotao} disabled={disabled || gravando} onClick={() => aoClicar()}>
      {gravando ? fazendo : rotulo}
    </Botao>
  </>
)

/** Sem um principal, a janela só tem o que se pôs no pé dela. */
export const peDaJanela = ({ principal, sair }: BotoesDaJanela, outros: ReactNode) =>
  principal ? (
    <DoisBotoes {...principal} sair={sair}>
      {outros}
    </DoisBotoes>
  ) : (
    outros
  )
