import { limitar, onde, ordenarPor } from '@nuvem/cliente/banco'
import { ArrowLeft, FileText, Forward, UserCheck, UserMinus } from 'lucide-react'
import { type ReactNode, useEffect, useMemo, useState } from 'react'
import { useAgora } from '@/data/calendario/useAgora'
import { updateItem } from '@/data/gravacao/itens'
import { useCollection, useDoc } from '@/data/leituras/ganchos'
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
import { assumirConversa } from './assumirConversa'
import { EncaminharConversa } from './EncaminharConversa'
import { JanelaDoModelo } from './JanelaDoModelo'
import { useEnvioNaConversa } from './useEnvioNaConversa'

const POR_VEZ = 100

function useMensagens(conversaId: string) {
  const [quantas, setQuantas] = useState(POR_VEZ)
  const { data, loading } = useCollection(
    'wa_mensagens',
    onde('conversaId', '==', conversaId),
    ordenarPor('em', 'desc'),
    limitar(quantas),
  )
  const mensagens = useMemo(() => [...data].reverse(), [data])
  return {
    mensagens,
    carregando: loading,
    aoPedirMais: data.length >= quantas ? () => setQuantas(quantas + POR_VEZ) : undefined,
  }
}

/** Quem abre a conversa leu o que há nela, e o que chegar enquanto a tem à frente. */
function useLeituraDaConversa({ conversaId, naoLidas }: ItemDaCaixa) {
  useEffect(() => {
    if (naoLidas === 0) return
    const ler = () => {
      if (document.visibilityState === 'visible')
        updateItem('wa_conversas', conversaId, { naoLidas: 0 }).catch(erro => console.info('conversa por ler:', erro))
    }
    ler()
    document.addEventListener('visibilitychange', ler)
    return () => document.removeEventListener('visibilitychange', ler)
  }, [conversaId, naoLidas])
}

function TempoDaJanela({ janelaClienteEm }: Pick<ItemDaCaixa, 'janelaClienteEm'>) {
  const { aberta, restanteMs } = janelaDoCliente(janelaClienteEm, useAgora())
  if (!aberta) return <Selo tom="atencao">Janela de 24h fechada: só modelo</Selo>
  return <Selo tom="ok">Aceita texto por mais {duracaoCurta(restanteMs)}</Selo>
}

interface Props {
  conversa: ItemDaCaixa
  conectado: boolean
  aoVoltar: () => void
}

export function ConversaAberta({ conversa, conectado, aoVoltar }: Props) {
  const { conversaId, nome, telefoneLegivel, atribuidoA, status, vinculoNome } = conversa
  const { uid, ator } = useAuth()
  const envio = useEnvioNaConversa(conversa, conectado)
  const { gravar, gravando } = useGravacao({ frase: () => 'Não consegui atualizar a conversa.' })
  const [janela, setJanela] = useState<ReactNode>(null)
  const { data: contato } = useDoc('wa_contatos', conversaId)
  useLeituraDaConversa(conversa)

  const eu = { uid: uid ?? '', nome: ator?.nome ?? '' }
  const minha = atribuidoA?.uid === uid
  const mudar = (fazer: () => Promise<unknown>) => gravar(async () => ((await fazer()) === false ? null : ''))
  // Resolvida, ela já não é de ninguém: se o contato voltar, quem o recebe é o atendimento automático.
  const resolver = () => mudar(() => updateItem('wa_conversas', conversaId, { status: 'resolvida', atribuidoA: null }))
  const reabrir = () => mudar(() => updateItem('wa_conversas', conversaId, { status: 'aberta' }))
  const fechar = () => setJanela(null)

  return (
    <>
      <header className="flex flex-wrap items-center gap-x-3 gap-y-2 border-b border-slate-200 px-3 py-2">
        <BotaoIcone title="Voltar à lista" className="lg:hidden" onClick={aoVoltar}>
          <ArrowLeft aria-hidden size={18} />
        </BotaoIcone>
        <Avatar nome={nome} tamanho={36} />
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
      <FioDeMensagens {...useMensagens(conversaId)} />
      <CaixaDeEscrever
        texto={envio.texto}
        aoMudar={envio.setTexto}
        aoEnviar={envio.enviar}
        enviando={envio.enviando}
        nota={envio.nota}
        rotulo={envio.nota ? 'Escreva uma nota para a equipe' : 'Escreva a mensagem'}
      >
        <LinhaDeMarcar checked={envio.nota} onChange={envio.setNota}>
          Nota interna
        </LinhaDeMarcar>
        <Botao
          variante="fantasma"
          icone={<FileText aria-hidden size={16} />}
          onClick={() => setJanela(<JanelaDoModelo nome={nome} aoEnviar={envio.enviarModelo} aoFechar={fechar} />)}
        >
          Enviar modelo
        </Botao>
        <TempoDaJanela janelaClienteEm={conversa.janelaClienteEm} />
      </CaixaDeEscrever>
      {janela}
    </>
  )
}
