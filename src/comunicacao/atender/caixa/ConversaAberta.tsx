/*
 * Shows one open conversation: its header with actions, the thread of messages, and the box for
 * writing. Sending is delegated to useEnvioNaConversa, whose state feeds the text box, the
 * internal-note switch and the template window, so the three act on the same draft. Changes to the
 * conversation itself, such as taking, releasing, resolving and reopening, pass through one
 * wrapper that blocks the take and release buttons while it saves. The forward and template
 * windows share a single slot, so opening one replaces the other.
 */
import { ArrowLeft, FileText, Forward, UserCheck, UserMinus } from 'lucide-react'
import { type ReactNode, useState } from 'react'
import { useAgora } from '@/data/calendario/useAgora'
import { updateItem } from '@/data/gravacao/itens'
import { useDoc } from '@/data/leituras/ganchos'
import { Selo } from '@/data/ui/avisos/Selo'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { MenuDeAcoes } from '@/data/ui/janelas/MenuDeAcoes'
import { Avatar } from '@/data/ui/pagina/Avatar'
import { Botao, BotaoIcone } from '@/data/ui/pagina/Botao'
import { useAuth } from '@/sessao/contexto'
import type { ItemDaCaixa } from '../../conversas/conversaNaCaixa'
import { duracaoCurta, janelaDoCliente } from '../../conversas/janelas'
import { CaixaDeEscrever } from '../../conversas/tela/CaixaDeEscrever'
import { FioDeMensagens } from '../../conversas/tela/FioDeMensagens'
import { useLeituraDaConversa } from '../../conversas/useLeituraDaConversa'
import { useMensagensDaConversa } from '../../conversas/useMensagensDaConversa'
import { assumirConversa } from './assumirConversa'
import { EncaminharConversa } from './EncaminharConversa'
import { JanelaDoModelo } from './JanelaDoModelo'
import { useEnvioNaConversa } from './useEnvioNaConversa'

/**
 * Kept as a component of its own so that any redraw caused by useAgora stays within this badge and
 * does not reach the thread or the text box.
 */
function TempoDaJanela({ janelaClienteEm }: Pick<ItemDaCaixa, 'janelaClienteEm'>) {
  const { aberta, restanteMs } = janelaDoCliente(janelaClienteEm, useAgora())
  // The same rule applies to sending: once the window has closed, only a template can start the
  // exchange again, and the badge says so before the person types.
  if (!aberta) return <Selo tom="atencao">Janela de 24h fechada: só modelo</Selo>
  return <Selo tom="ok">Aceita texto por mais {duracaoCurta(restanteMs)}</Selo>
}

interface Props {
  conversa: ItemDaCaixa
  conectado: boolean
  aoVoltar: () => void
}

export function ConversaAberta({ conversa, conectado, aoVoltar }: Props) {
  const { conversaId, nome, telefoneLegivel, atribuidoA, status, vinculoNome, janelaClienteEm } = conversa
  const { uid, ator } = useAuth()
  // Receives the connection state as well as the conversation, as this hook is the only place here
  // that uses "conectado".
  const envio = useEnvioNaConversa(conversa, conectado)
  const { gravar, gravando } = useGravacao({ frase: () => 'Não consegui atualizar a conversa.' })
  // Holds the window's element itself, not a flag. The element keeps the props it was created
  // with, so a window already open does not follow later changes to the conversation.
  const [janela, setJanela] = useState<ReactNode>(null)
  // The contact is stored under the same key as the conversation. Only an explicit false shows the
  // "SAIR" badge; while the contact is loading, or if the field is absent, nothing appears.
  const { data: contato } = useDoc('wa_contatos', conversaId)
  // Called for its effect alone; nothing it returns is used here.
  useLeituraDaConversa(conversa)

  // Filled with plain strings even when the session has no user data yet, because assumirConversa
  // takes the person as an object.
  const eu = { uid: uid ?? '', nome: ator?.nome ?? '' }
  // Compared by uid, since two people may share a name. It decides whether the header offers
  // "Liberar" or "Assumir".
  const minha = atribuidoA?.uid === uid
  // Translates an outcome for gravar: a step that resolves to false is passed on as null, and any
  // other result as an empty string. A rejected promise is not caught here, so it reaches gravar,
  // which was given the failure sentence above.
  const mudar = (fazer: () => Promise<unknown>) => gravar(async () => ((await fazer()) === false ? null : ''))
  // Resolvida, ela já não é de ninguém: se o contato voltar, quem o recebe é o atendimento automático.
  const resolver = () =>
    mudar(() =>
      updateItem('wa_conversas', conversaId, {
        status: 'resolvida',
        atribuidoA: null,
        lidaAte: janelaClienteEm ?? '',
      }),
    )
  // Changes the status and nothing else. Resolving had cleared the owner, so a reopened
  // conversation belongs to nobody until someone presses "Assumir".
  const reabrir = () => mudar(() => updateItem('wa_conversas', conversaId, { status: 'aberta' }))
  const fechar = () => setJanela(null)

  // The line below the name skips a phone or linked name equal to the name already shown. A
  // contact known only by number, with "(21) 97777-5555" as its name, does not show that number
  // twice.
  return (
    <>
      <header className="flex flex-wrap items-center gap-x-3 gap-y-2 border-b border-slate-200 px-3 py-2">
        <BotaoIcone title="Voltar à lista" className="lg:hidden" onClick={aoVoltar}>
          <ArrowLeft aria-hidden size={18} />
        </BotaoIcone>
        <span className="max-sm:hidden">
          <Avatar nome={nome} tamanho={36} />
        </span>
        <div className="min-w-0 flex-1">
          <h3 className="truncate font-semibold text-slate-900">{nome}</h3>
          <p className="truncate text-xs text-slate-600">
            {[
              telefoneLegivel !== nome && telefoneLegivel,
              vinculoNome !== nome && vinculoNome,
              atribuidoA && `com ${atribuidoA.nome}`,
            ]
              .filter(Boolean)
              .join(' · ')}
          </p>
        </div>
        {contato?.recebeMassa === false && (
          <Selo tom="atencao" title="Não recebe o que a empresa manda a muita gente, até escrever VOLTAR.">
            Escreveu SAIR
          </Selo>
        )}
        {minha ? (
          <Botao
            variante="secundario"
            icone={<UserMinus aria-hidden size={16} />}
            disabled={gravando}
            onClick={() => mudar(() => assumirConversa(conversa, eu, false))}
          >
            <span className="max-sm:sr-only">Liberar</span>
          </Botao>
        ) : (
          <Botao
            variante="secundario"
            icone={<UserCheck aria-hidden size={16} />}
            disabled={gravando}
            onClick={() => mudar(() => assumirConversa(conversa, eu, true))}
          >
            <span className="max-sm:sr-only">Assumir</span>
          </Botao>
        )}
        <MenuDeAcoes
          rotulo="Mais"
          itens={[
            {
              id: 'encaminhar',
              rotulo: 'Encaminhar',
              icone: <Forward aria-hidden size={16} />,
              aoClicar: () => setJanela(<EncaminharConversa conversa={conversa} aoFechar={fechar} />),
            },
            status === 'resolvida'
              ? { id: 'reabrir', rotulo: 'Reabrir', aoClicar: reabrir }
              : { id: 'resolver', rotulo: 'Marcar como resolvida', aoClicar: resolver },
          ]}
        />
      </header>
      <FioDeMensagens {...useMensagensDaConversa('oficial', conversaId)} />
      <CaixaDeEscrever
        texto={envio.texto}
        aoMudar={envio.setTexto}
        aoEnviar={envio.enviar}
        enviando={envio.enviando}
        nota={envio.nota}
        rotulo={envio.nota ? 'Escreva uma nota para a equipe' : 'Escreva a mensagem'}
      >
        <LinhaDeMarcar checked={envio.nota} aoMudar={envio.setNota}>
          Nota interna
        </LinhaDeMarcar>
        <Botao
          variante="fantasma"
          icone={<FileText aria-hidden size={16} />}
          onClick={() => setJanela(<JanelaDoModelo nome={nome} aoEnviar={envio.enviarModelo} aoFechar={fechar} />)}
        >
          Enviar modelo
        </Botao>
        <TempoDaJanela janelaClienteEm={janelaClienteEm} />
      </CaixaDeEscrever>
      {janela}
    </>
  )
}
