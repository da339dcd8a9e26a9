/*
 * Shows one conversation, with its header and messages, and sends text replies. The draft is kept
 * by usePorMandar under the conversation's key, outside this component, so it outlives a change of
 * conversation. On sending, enviar hands mandar to gravar; mandar gets the server function and its
 * data from rotaDaResposta, waits for the call and only then takes the sent text out of the draft.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { recusa } from '@nuvem/comum/erros'
import { ArrowLeft } from 'lucide-react'
import type { ReactNode } from 'react'
import { useDoc } from '@/data/leituras/ganchos'
import { Selo } from '@/data/ui/avisos/Selo'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { Avatar } from '@/data/ui/pagina/Avatar'
import { BotaoIcone } from '@/data/ui/pagina/Botao'
import { useAuth } from '@/sessao/contexto'
import type { Contrato } from '../../contratos'
import type { ItemDaCaixa } from '../conversaNaCaixa'
import { rotaDaResposta } from '../rotaDaResposta'
import { useLeituraDaConversa } from '../useLeituraDaConversa'
import { useMensagensDaConversa } from '../useMensagensDaConversa'
import { CaixaDeEscrever } from './CaixaDeEscrever'
import { FioDeMensagens } from './FioDeMensagens'
import { usePorMandar } from './porMandar'

interface Props {
  conversa: ItemDaCaixa
  aoVoltar: () => void
  /** Ao lado do nome. */
  acoes?: ReactNode
}

/** Uma conversa de qualquer dos números, em que só se lê e se responde em texto. */
export function ConversaComResposta({ conversa, aoVoltar, acoes }: Props) {
  const { origem, conversaId, nome, telefoneLegivel, vinculoNome, grupo } = conversa
  const { orgId } = useAuth()
  const { gravar, gravando } = useGravacao()
  // Aqui não há notas: a que se começou no atendimento oficial iria para o contato.
  const { texto, setTexto, mandou } = usePorMandar(`resposta/${conversa.chave}`)
  // The badge below appears only when recebeMassa is exactly false, so a contact still loading or
  // without the field shows none.
  const { data: contato } = useDoc('wa_contatos', conversaId)
  useLeituraDaConversa(conversa)

  async function mandar() {
    // Worked out on sending, with the clock of that moment rather than that of the last render.
    const rota = rotaDaResposta(conversa, texto, { orgId, agoraMs: Date.now() })
    // Throwing leaves before mandou is reached, so a refused message stays in the box.
    if (!rota.ok) throw recusa(rota.motivo)
    await noServidor<Contrato<object, unknown>>(rota.porta)(rota.dados)
    // Must come after the await, or a failed call would lose the draft. It passes the text as it
    // was when sending began: if 'Olá' became 'Olá, tudo bem?' meanwhile, ', tudo bem?' stays in
    // the box.
    mandou(texto)
    return ''
  }
  const enviar = async () => {
    // Enter in CaixaDeEscrever calls this even when the button is disabled for lack of text, so
    // blank text is stopped here as well.
    if (texto.trim()) await gravar(mandar, 'enviar')
  }
  // A phone or linked name equal to the title is left out, so a contact whose name is the number
  // does not show it twice. The false entries are filtered out before joining.
  const detalhes = [grupo && 'Grupo', telefoneLegivel !== nome && telefoneLegivel, vinculoNome !== nome && vinculoNome]
  return (
    <>
      <header className="flex flex-wrap items-center gap-x-3 gap-y-2 border-b border-slate-200 px-3 py-2">
        <BotaoIcone title="Voltar à lista" className="lg:hidden" onClick={aoVoltar}>
          <ArrowLeft aria-hidden size={18} />
        </BotaoIcone>
        <Avatar nome={nome} tamanho={36} />
        <div className="min-w-0 flex-1">
          <h3 className="truncate font-semibold text-slate-900">{nome}</h3>
          <p className="truncate text-xs text-slate-600">{detalhes.filter(Boolean).join(' · ')}</p>
        </div>
        {contato?.recebeMassa === false && (
          <Selo tom="atencao" title="Não recebe o que a empresa manda a muita gente, até escrever VOLTAR.">
            Escreveu SAIR
          </Selo>
        )}
        {acoes}
      </header>
      <FioDeMensagens {...useMensagensDaConversa(origem, conversaId)} origem={origem} />
      <CaixaDeEscrever texto={texto} aoMudar={setTexto} aoEnviar={enviar} enviando={gravando} />
    </>
  )
}
