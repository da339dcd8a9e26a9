/*
 * Merges the conversations of one or both numbers into a single list, beside the conversation that
 * is open. The period, search text and view come from shared list hooks; each number is read
 * separately, then the results are joined, sorted and filtered into rows. Which conversation is
 * open belongs to the caller: aberta arrives as a key, and a click on a row or the back button
 * only calls aoAbrir.
 */
import { MessageCircle } from 'lucide-react'
import type { ReactNode } from 'react'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { usePeriodoRapido } from '@/data/ui/listas/PeriodoRapido'
import { useFiltrosDaTela, useVistaDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { filtrarConversas } from '../../atender/caixa/filtrarConversas'
import type { OrigemDaConversa } from '../../tipos'
import type { ItemDaCaixa } from '../conversaNaCaixa'
import { useConversasDaCaixa } from '../useConversasDaCaixa'
import { ConversaComResposta } from './ConversaComResposta'
import { DuasColunas } from './DuasColunas'
import { horaNaCaixaDosDois } from './horarios'
import { LinhaDaConversa } from './LinhaDaConversa'
import { ListaDaCaixa } from './ListaDaCaixa'

export interface VistaDaCaixa {
  valor: string
  rotulo: string
  /** Sem ele, todas. */
  mostra?: (conversa: ItemDaCaixa) => boolean
}

interface Props {
  origens: readonly OrigemDaConversa[]
  vistas: readonly VistaDaCaixa[]
  /** A chave da conversa aberta: a origem, dois-pontos e o id; "" com nenhuma. */
  aberta: string
  aoAbrir: (chave: string) => void
  naLinha?: (conversa: ItemDaCaixa) => ReactNode
  naConversa?: (conversa: ItemDaCaixa) => ReactNode
  dicaSemNenhuma: string
}

/**
 * Newest first. The instants are compared as they stand, without parsing, so both numbers must
 * deliver them in one sortable format.
 */
const maisNovas = (a: ItemDaCaixa, b: ItemDaCaixa) => (a.ultimaMsgEm < b.ultimaMsgEm ? 1 : -1)

/** As conversas de um número, ou as dos dois, em que se lê e se responde. */
export function CaixaDeConversas({ origens, vistas, aberta, aoAbrir, naLinha, naConversa, dicaSemNenhuma }: Props) {
  const [periodo, setPeriodo] = usePeriodoRapido()
  const [{ busca }, mudar] = useFiltrosDaTela({ busca: '' })
  const [vista, setVista] = useVistaDaTela('vista', vistas)
  // Only the number that owns the open conversation gets its id. With aberta 'qr:abc', ler('qr')
  // gives 'abc', the + 1 skipping the colon, and ler('oficial') gives null.
  const ler = (origem: OrigemDaConversa) => ({
    ligado: origens.includes(origem),
    periodo,
    abertaId: aberta.startsWith(`${origem}:`) ? aberta.slice(origem.length + 1) : null,
  })
  // Both hooks are called even if origens names one number, since React needs the same hooks in
  // the same order on each render; ligado carries whether that number is wanted.
  const caixas = [useConversasDaCaixa('oficial', ler('oficial')), useConversasDaCaixa('qr', ler('qr'))]
  const conversas = caixas.flatMap(caixa => caixa.conversas).sort(maisNovas)
  const carregando = caixas.some(caixa => caixa.carregando)
  // One error is shown at a time, 'oficial' before 'qr'. It does not hide the rows already
  // obtained.
  const erro = caixas.find(caixa => caixa.erro)?.erro
  const mostra = vistas.find(({ valor }) => valor === vista)?.mostra ?? (() => true)
  // The chosen view is applied by mostra, not by filtrarConversas, which gets the fixed 'todas'.
  // The open conversation keeps its row even when the view would drop it, as a view of unread ones
  // would once it has been read. During a search that exception is lifted.
  const visiveis = filtrarConversas(conversas, { vista: 'todas', busca, uid: '', abertaId: '' }).filter(
    conversa => mostra(conversa) || (conversa.chave === aberta && !busca),
  )
  // Searched in conversas, not in visiveis, so typing in the search box or changing the view does
  // not close what is being read.
  const escolhida = conversas.find(({ chave }) => chave === aberta)

  // Rows from one number appear while the other is still loading: the skeleton needs an empty
  // list, and the empty notice also needs loading to be over without an error.
  const lista = (
    <ListaDaCaixa
      busca={busca}
      aoBuscar={texto => mudar({ busca: texto })}
      vistas={vistas}
      vista={vista}
      aoEscolherVista={setVista}
      periodo={periodo}
      aoMudarPeriodo={setPeriodo}
      esperando={carregando && !conversas.length}
      janelaCheia={caixas.some(({ janelaCheia }) => janelaCheia)}
    >
      {visiveis.map(conversa => (
        <LinhaDaConversa
          key={conversa.chave}
          conversa={conversa}
          aberta={conversa.chave === aberta}
          aoAbrir={() => aoAbrir(conversa.chave)}
          hora={horaNaCaixaDosDois}
        >
          {naLinha?.(conversa)}
        </LinhaDaConversa>
      ))}
      {!carregando && !erro && !visiveis.length && (
        <Vazio
          aoLimpar={busca ? () => mudar({ busca: '' }) : undefined}
          titulo={conversas.length ? 'Nenhuma conversa neste filtro' : 'Nenhuma conversa neste período'}
          dica={conversas.length ? 'Veja em "Todas", ou escolha um período maior.' : dicaSemNenhuma}
        />
      )}
    </ListaDaCaixa>
  )
  // The key on ConversaComResposta gives each conversation a fresh component, and DuasColunas
  // watches that same key to know when to move the focus.
  return (
    <>
      {erro && <ErroComTentar mensagem={mensagemDeErro(erro, 'ler as conversas')} />}
      <DuasColunas
        lista={lista}
        aberta={aberta !== ''}
        conversa={
          escolhida ? (
            <ConversaComResposta
              key={escolhida.chave}
              conversa={escolhida}
              aoVoltar={() => aoAbrir('')}
              acoes={naConversa?.(escolhida)}
            />
          ) : (
            <Vazio
              icone={<MessageCircle />}
              titulo={aberta && !carregando ? 'Esta conversa não está à sua vista' : 'Escolha uma conversa'}
            />
          )
        }
      />
    </>
  )
}
