/*
 * Shows the outcome once a client has been created: what was done, what is still lacking, and the
 * access message to send. For a new account the window counts as having something pending until
 * MensagemDoAcesso reports that the message was sent. The last footer button leads to the
 * implantation links if that step succeeded, and otherwise just closes.
 */
import { useState } from 'react'
import { juntarClasses } from '@/data/texto/basico'
import { BotaoCancelar } from '@/data/ui/janelas/BotaoCancelar'
import { BlocoDaJanela, Janela } from '@/data/ui/janelas/Janela'
import { type ClienteCriado, COMECO_DA_IMPLANTACAO, type LinhaDoDesfecho } from './criarNovoCliente'
import { MensagemDoAcesso, SAIR_SEM_MANDAR } from './MensagemDoAcesso'

interface Props {
  feito: ClienteCriado
  aoFechar: () => void
  abrirFicha: (orgId: string) => void
  abrirImplantacao: (orgId: string) => void
}

/**
 * The coloured dot is hidden from screen readers, which hear 'Feito' or 'Falta' instead. texto
 * doubles as the React key, so the phrases in one outcome must differ from each other.
 */
const Desfecho = ({ linhas }: { linhas: readonly LinhaDoDesfecho[] }) => (
  <ul className="flex flex-col gap-2 text-sm">
    {linhas.map(({ ok, texto }) => (
      <li key={texto} className="flex gap-2.5">
        <span
          aria-hidden
          className={juntarClasses('mt-1.5 size-2 shrink-0 rounded-full', ok ? 'bg-emerald-500' : 'bg-red-500')}
        />
        <span>
          <span className="sr-only">{ok ? 'Feito: ' : 'Falta: '}</span>
          {texto}
        </span>
      </li>
    ))}
  </ul>
)

/** O que ficou feito, o que falta, e a única vez em que a senha provisória aparece. */
export function ClienteCriadoJanela({ feito, aoFechar, abrirFicha, abrirImplantacao }: Props) {
  const { orgId, nome, email, whatsapp, contaNova, linhas, convite } = feito
  const [mandou, setMandou] = useState(false)
  // Only a new account has a provisional password to lose. For one that already existed this is
  // false from the start; for a new one it holds until aoMandar fires. It drives the question on
  // leaving, the emphasis on the message and the secondary look of the last button.
  const porMandar = contaNova && !mandou
  // Recognised by how the phrase begins, so the line for this step must keep starting with
  // COMECO_DA_IMPLANTACAO. A start that failed has ok false and leaves the button as 'Concluir'.
  const temImplantacao = linhas.some(({ ok, texto }) => ok && texto.startsWith(COMECO_DA_IMPLANTACAO))
  return (
    <Janela
      open
      size="lg"
      title={`${nome} está criado`}
      alterada={porMandar}
      perguntaAoSair={SAIR_SEM_MANDAR}
      aoFechar={aoFechar}
      footer={
        <>
          <BotaoCancelar onClick={() => abrirFicha(orgId)}>Abrir a ficha do cliente</BotaoCancelar>
          <BotaoCancelar
            variante={porMandar ? 'secundario' : 'primario'}
            onClick={temImplantacao ? () => abrirImplantacao(orgId) : aoFechar}
          >
            {temImplantacao ? 'Mandar os links da implantação' : 'Concluir'}
          </BotaoCancelar>
        </>
      }
    >
      <Desfecho linhas={linhas} />
      <BlocoDaJanela
        titulo="Mande o acesso"
        apoio={
          contaNova
            ? 'A senha provisória aparece só agora. Mande antes de fechar.'
            : 'A pessoa já tinha conta: o convite vai sem senha.'
        }
      >
        <MensagemDoAcesso
          texto={convite}
          email={email}
          whatsapp={whatsapp}
          empresa={nome}
          emDestaque={porMandar}
          aoMandar={() => setMandou(true)}
        />
      </BlocoDaJanela>
    </Janela>
  )
}
