/*
 * Offers a button that leads from a list of people to a conversation on the office number. The
 * dialog filters the people it has read, and `acaoDaPessoa` settles what each row allows, given
 * the existing conversations and those who asked to leave. An existing conversation opens
 * directly; a new one goes first through the window for its first message. Both paths end in
 * `aoAbrirConversa`, which closes the dialog and passes the id on.
 */
import { MessageSquarePlus } from 'lucide-react'
import { useState } from 'react'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Janela } from '@/data/ui/janelas/Janela'
import { ListaLonga } from '@/data/ui/listas/ListaLonga'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { MensagemVazia } from '@/data/ui/pagina/Vazio'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { LinhaDaPessoa } from '../tela/LinhaDaPessoa'
import { useConversasQueExistem } from '../tela/useConversasQueExistem'
import { usePessoasDoWhatsApp } from '../tela/usePessoasDoWhatsApp'
import { FiltrosDasPessoas, SEM_BUSCA_NEM_FILTROS } from './FiltrosDasPessoas'
import { JanelaDaPrimeiraMensagem } from './JanelaDaPrimeiraMensagem'
import { acaoDaPessoa, type PessoaParaConversa } from './pessoasParaConversa'
import { usePessoasFiltradas } from './usePessoasFiltradas'

interface PropsDoDialogo {
  aoFechar: () => void
  /**
   * Receives the id without an origin prefix; whoever mixes the two numbers adds it.
   */
  aoAbrirConversa: (conversaId: string) => void
}

/** Uma pessoa do cadastro com quem falar pelo número do escritório. */
function DialogoComecarConversa({ aoFechar, aoAbrirConversa }: PropsDoDialogo) {
  const leitura = usePessoasDoWhatsApp(true)
  const existentes = useConversasQueExistem()
  const [filtros, setFiltros] = useState(SEM_BUSCA_NEM_FILTROS)
  // While null, the list is shown; a chosen person replaces it with the first message window.
  const [aComecar, setAComecar] = useState<PessoaParaConversa | null>(null)
  const pessoas = usePessoasFiltradas(leitura.conversa, filtros)
  // Comes after all the hooks, which React needs called in the same order on each render. The
  // dialog stays mounted meanwhile, so closing the message window returns to the list with the
  // filters as they were.
  if (aComecar)
    return (
      <JanelaDaPrimeiraMensagem
        pessoa={aComecar}
        aoFechar={() => setAComecar(null)}
        aoAbrirConversa={aoAbrirConversa}
      />
    )
  // The key joins `tipo` and `id` because an employee and a provider come from separate
  // collections and could share an id. The empty message looks at the unfiltered list to tell
  // "nobody matches" from "nobody at all".
  return (
    <Janela open aoFechar={aoFechar} title="Começar conversa" size="lg">
      <div data-sem-aviso className="flex flex-col gap-3">
        <FiltrosDasPessoas
          leitura={leitura}
          filtros={filtros}
          mudar={mudanca => setFiltros({ ...filtros, ...mudanca })}
          mostrando={pessoas.length}
        />
        {leitura.erro && <ErroComTentar mensagem={mensagemDeErro(leitura.erro, 'ler as pessoas')} />}
        {leitura.carregando ? (
          <Esqueleto linhas={6} altura="h-12" />
        ) : pessoas.length ? (
          <ListaLonga itens={pessoas} idDe={({ tipo, id }) => `${tipo}_${id}`} className="divide-y divide-slate-200">
            {pessoa => (
              <LinhaDaPessoa
                p={pessoa}
                sair={leitura.pediramSair.has(pessoa.conversaChave)}
                acao={acaoDaPessoa(pessoa, existentes, leitura.pediramSair)}
                aoAbrir={aoAbrirConversa}
                aoComecar={() => setAComecar(pessoa)}
              />
            )}
          </ListaLonga>
        ) : (
          <MensagemVazia
            message={leitura.conversa.length ? 'Ninguém com estes filtros.' : 'Ninguém para conversar ainda.'}
          />
        )}
      </div>
    </Janela>
  )
}

interface PropsDoBotao {
  aoAbrirConversa: (conversaId: string) => void
  className?: string
}

export function BotaoComecarConversa({ aoAbrirConversa, className }: PropsDoBotao) {
  // The dialog exists only while this is true, so each opening starts with no search, filters or
  // chosen person.
  const [aberto, setAberto] = useState(false)
  return (
    <>
      <Botao
        data-comecar-conversa=""
        variante="secundario"
        className={className}
        icone={<MessageSquarePlus aria-hidden size={16} />}
        onClick={() => setAberto(true)}
      >
        Começar conversa
      </Botao>
      {aberto && (
        <DialogoComecarConversa
          aoFechar={() => setAberto(false)}
          aoAbrirConversa={id => {
            setAberto(false)
            aoAbrirConversa(id)
          }}
        />
      )}
    </>
  )
}
