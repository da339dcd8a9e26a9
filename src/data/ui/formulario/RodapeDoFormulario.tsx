import type { ReactNode } from 'react'
import { BotaoCancelar } from '../janelas/BotaoCancelar'
import { Botao } from '../pagina/Botao'
import { useEsperaDaRede } from './useEsperaDaRede'

interface Props {
  salvando: boolean
  podeSalvar?: boolean
  /** O que diz o botão de salvar. */
  rotulo: string
  /** E o que diz enquanto salva. */
  emCurso?: string
  /** Sem isto, fecha a janela em que está. */
  aoCancelar?: () => void
  aoSalvar: () => void
  /** Outros botões, antes destes. */
  children?: ReactNode
}

/** O pé de uma janela que salva tudo de uma vez; quando demora, diz por quê. */
export function RodapeDoFormulario({
  salvando,
  podeSalvar = true,
  rotulo,
  emCurso = 'Salvando…',
  aoCancelar,
  aoSalvar,
  children,
}: Props) {
  return (
    <>
      {children}
      <span role="status" className="mr-auto text-sm text-amber-800">
        {useEsperaDaRede(salvando)}
      </span>
      <BotaoCancelar disabled={salvando} onClick={aoCancelar} />
      <Botao disabled={!podeSalvar || salvando} onClick={aoSalvar}>
        {salvando ? emCurso : rotulo}
      </Botao>
    </>
  )
}
