import { MessageCircle } from 'lucide-react'
import type { ReactNode } from 'react'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import { PeriodoRapido, usePeriodoRapido } from '@/data/ui/listas/PeriodoRapido'
import { descreverPeriodo } from '@/data/ui/listas/periodo'
import { type Segmento, Segmentos } from '@/data/ui/listas/Segmentos'
import { useFiltrosDaTela, useVistaDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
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

export interface VistaDaCaixa extends Segmento<string> {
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

const maisNovas = (a: ItemDaCaixa, b: ItemDaCaixa) => (a.ultimaMsgEm < b.ultimaMsgEm ? 1 : -1)

/** As conversas de um número, ou as dos dois, em que se lê e se responde. */
export function CaixaDeConversas({ origens, vistas, aberta, aoAbrir, naLinha, naConversa, dicaSemNenhuma }: Props) {
  const [periodo, setPeriodo] = usePeriodoRapido()
  const [{ busca }, mudar] = useFiltrosDaTela({ busca: '' })
  const [vista, setVista] = useVistaDaTela('vista', vistas)
  const ler = (origem: OrigemDaConversa) => ({
    ligado: origens.includes(origem),
    periodo,
    abertaId: aberta.startsWith(`${origem}:`) ? aberta.slice(origem.length + 1) : null,
  })
  const caixas = [useConversasDaCaixa('oficial', ler('oficial')), useConversasDaCaixa('qr', ler('qr'))]
  const conversas = caixas.flatMap(caixa => caixa.conversas).sort(maisNovas)
  const carregando = caixas.some(caixa => caixa.carregando)
  const erro = caixas.find(caixa => caixa.erro)?.erro
  const mostra = vistas.find(({ valor }) => valor === vista)?.mostra ?? (() => true)
  const visiveis = filtrarConversas(conversas, { vista: 'todas', busca, uid: '', abertaId: '' }).filter(
    conversa => mostra(conversa) || (conversa.chave === aberta && !busca),
  )
  const escolhida = conversas.find(({ chave }) => chave === aberta)

  const lista = (
    <>
      <div className="flex flex-col gap-2 border-b border-slate-200 p-3">
        <CaixaDeBusca valor={busca} onChange={texto => mudar({ busca: texto })} placeholder="Nome ou telefone" />
        <Segmentos rotulo="Quais conversas" valor={vista} opcoes={vistas} onChange={setVista} />
        <details>
          <summary className="cursor-pointer text-sm text-slate-600">Período: {descreverPeriodo(periodo)}</summary>
          <PeriodoRapido className="mt-2" valor={periodo} onChange={setPeriodo} />
        </details>
      </div>
      <nav aria-label="Conversas" className="min-h-0 flex-1 overflow-y-auto">
        {carregando && !conversas.length && (
          <div className="p-3">
            <Esqueleto linhas={6} altura="h-12" />
          </div>
        )}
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
        {!carregando && !visiveis.length && (
          <Vazio
            titulo={conversas.length ? 'Nenhuma conversa neste filtro' : 'Nenhuma conversa neste período'}
            dica={conversas.length ? 'Veja em "Todas", ou escolha um período maior.' : dicaSemNenhuma}
          />
        )}
        {caixas.some(({ janelaCheia }) => janelaCheia) && (
          <p className="p-3 text-center text-xs text-slate-600">
            Há mais conversas do que cabem aqui. Encurte o período para ver as mais antigas.
          </p>
        )}
      </nav>
    </>
  )
  return (
    <>
      {erro && <Aviso gravidade="impede">{mensagemDeErro(erro, 'ler as conversas')}</Aviso>}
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
