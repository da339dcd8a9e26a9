/*
 * Edits the extra e-mail addresses that may open a client's reports. The list and the text being
 * typed both belong to the parent, so adding or removing an address only changes the draft until
 * the client is saved.
 */
import { X } from 'lucide-react'
import { SecaoDoFormulario } from '@/data/ui/formulario/secoes'
import { BotaoIcone } from '@/data/ui/pagina/Botao'
import { CampoDeEmails } from './CampoDeEmails'
import { MAXIMO_QUE_ABREM_RELATORIOS, nomeDoSetor, RELATORIOS } from './contatosDoCliente'

interface PropsDaLista {
  emails: readonly string[]
  /**
   * Takes the whole new list, not just the address added or removed.
   */
  mudar: (emails: string[]) => void
  /**
   * Typed but not yet added to the list.
   */
  texto: string
  erro?: string | false | null
  aoDigitar: (texto: string) => void
}

export const QuemPodeAbrirRelatorios = ({ emails, mudar, texto, erro, aoDigitar }: PropsDaLista) => (
  <SecaoDoFormulario
    id={RELATORIOS}
    titulo={nomeDoSetor(RELATORIOS)}
    descricao='O relatório da visita e o do checklist abrem só com um código mandado ao e-mail. Quem está aqui (e quem recebe os relatórios em "Quem recebe o quê") abre qualquer relatório dos postos deste cliente — inclusive os já enviados. Tirar daqui fecha na hora; quem recebeu um relatório por e-mail continua abrindo aquele relatório até o link vencer (90 dias) — para cortar antes, use "Acesso" no relatório da visita.'
  >
    <CampoDeEmails
      lista={RELATORIOS}
      rotulo="E-mail de quem pode abrir os relatórios"
      exemplo="sindico@condominio.com.br"
      atuais={emails}
      maximo={MAXIMO_QUE_ABREM_RELATORIOS}
      passouDoMaximo={`No máximo ${MAXIMO_QUE_ABREM_RELATORIOS} e-mails por cliente.`}
      texto={texto}
      erroDoFormulario={erro}
      aoDigitar={aoDigitar}
      aoAdicionar={novos => {
        // novos replaces the list, so it has to carry the existing addresses as well as the added
        // ones.
        mudar(novos)
        // Clears the pending text, which would otherwise stay in the field after its address
        // joined the list. The parent applies both changes through updaters, so this second call
        // doesn't undo the first.
        aoDigitar('')
      }}
    />
    {emails.length === 0 ? (
      <p className="text-sm text-slate-600">Nenhum e-mail extra — só quem recebe os relatórios abre.</p>
    ) : (
      <ul className="flex flex-wrap gap-1.5">
        {emails.map(email => (
          <li key={email} className="flex max-w-full items-center rounded-full bg-slate-100 pl-3 text-sm">
            <span className="min-w-0 truncate">{email}</span>
            <BotaoIcone title={`Tirar ${email}`} onClick={() => mudar(emails.filter(outro => outro !== email))}>
              <X aria-hidden size={14} />
            </BotaoIcone>
          </li>
        ))}
      </ul>
    )}
    <p className="text-xs text-slate-600 tabular-nums">
      {emails.length} de {MAXIMO_QUE_ABREM_RELATORIOS} · lembre de salvar o cliente.
    </p>
  </SecaoDoFormulario>
)
