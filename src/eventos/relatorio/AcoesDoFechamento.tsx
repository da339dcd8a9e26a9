/*
 * Shows the buttons that fit the report's current state and runs the matching action from acoes.
 * The status, travado and pode decide which buttons appear, while the shared ocupado value keeps a
 * second action from starting before the first one ends.
 */
import { FileText, Link2, LoaderCircle, Mail } from 'lucide-react'
import type { ReactNode } from 'react'
import { Botao } from '@/data/ui/pagina/Botao'
import type { AcaoDoRelatorio, useAcoesDoRelatorio } from './useAcoesDoRelatorio'
import type { RelatorioNaTela } from './useRelatorioDaNoite'

interface PropsDaAcao {
  acao: AcaoDoRelatorio
  /**
   * The action now running, or null when there is none.
   */
  ocupado: AcaoDoRelatorio | null
  principal?: boolean
  disabled?: boolean
  icone?: ReactNode
  onClick: () => void
  children: ReactNode
}

/**
 * Any running action disables all the buttons, but only its own shows the spinner: with ocupado
 * 'email', the link button is disabled and keeps its icon.
 */
const BotaoDaAcao = ({ acao, ocupado, principal, disabled, icone, onClick, children }: PropsDaAcao) => (
  <Botao
    variante={principal ? 'primario' : 'secundario'}
    disabled={disabled || ocupado !== null}
    icone={ocupado === acao ? <LoaderCircle aria-hidden size={16} className="animate-spin" /> : icone}
    onClick={onClick}
  >
    {children}
  </Botao>
)

interface Props {
  relatorio: RelatorioNaTela
  acoes: ReturnType<typeof useAcoesDoRelatorio>
  pode: boolean
}

/** Fechar, corrigir e entregar o relatório. */
export function AcoesDoFechamento({ relatorio: { f, travado, faltaLer }, acoes, pode }: Props) {
  const { ocupado } = acoes
  // 'corrigindo' offers concluding, 'rascunho' and 'gerado' offer closing, and travado offers
  // sending or reopening. Viewing sits outside the pode checks, so someone who cannot edit still
  // gets it; it waits only for faltaLer to clear and for other actions to end.
  return (
    <div className="flex flex-wrap gap-2">
      {pode && f.status === 'corrigindo' && (
        <BotaoDaAcao acao="concluir" ocupado={ocupado} principal onClick={() => void acoes.concluir()}>
          Concluir a correção
        </BotaoDaAcao>
      )}
      {pode && (f.status === 'rascunho' || f.status === 'gerado') && (
        <BotaoDaAcao acao="fechar" ocupado={ocupado} principal onClick={() => void acoes.fechar()}>
          Fechar o relatório
        </BotaoDaAcao>
      )}
      {pode && travado && (
        <>
          <BotaoDaAcao
            acao="link"
            ocupado={ocupado}
            principal
            icone={<Link2 aria-hidden size={16} />}
            onClick={() => void acoes.mandarLink()}
          >
            Mandar o link
          </BotaoDaAcao>
          <BotaoDaAcao
            acao="email"
            ocupado={ocupado}
            icone={<Mail aria-hidden size={16} />}
            onClick={() => void acoes.mandarEmail()}
          >
            Mandar por e-mail
          </BotaoDaAcao>
          <BotaoDaAcao acao="reabrir" ocupado={ocupado} onClick={() => void acoes.reabrir()}>
            Reabrir para correção
          </BotaoDaAcao>
        </>
      )}
      <BotaoDaAcao
        acao="imprimir"
        ocupado={ocupado}
        disabled={faltaLer}
        icone={<FileText aria-hidden size={16} />}
        onClick={acoes.imprimir}
      >
        Ver o relatório
      </BotaoDaAcao>
    </div>
  )
}
