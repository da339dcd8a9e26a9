/*
 * Joins the conversations of the official number and of the office number in one page. The
 * permissions of the signed-in person decide which origins reach `CaixaDeConversas`. The open
 * conversation lives in the URL: `abrir` only changes the `conversa` parameter, and the page reads
 * it back on the next render. Each row shows its origin, and an open conversation links to that
 * origin's own screen.
 */
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { comParametros, useParametrosDaUrl } from '@/data/ui/parametrosDaUrl'
import { useAuth } from '@/sessao/contexto'
import { SELO_DA_ORIGEM } from '../../conversas/conversaNaCaixa'
import { CaixaDeConversas, type VistaDaCaixa } from '../../conversas/tela/CaixaDeConversas'
import { abreTela } from '../../conversas/visibilidade'
import type { OrigemDaConversa } from '../../tipos'
import { BotaoComecarConversa } from '../comecar/ComecarConversa'
import { SeloDoConector } from '../conexao/SeloDoConector'
import { useEstadoDoConector } from '../conexao/useEstadoDoConector'

/**
 * Typed by origin, so a new `OrigemDaConversa` does not compile until it has a screen and a label
 * here.
 */
const TELAS_DA_ORIGEM: Readonly<Record<OrigemDaConversa, { tela: string; rotulo: string }>> = {
  oficial: { tela: '/app/whatsapp', rotulo: 'Abrir no Atendimento oficial' },
  qr: { tela: '/app/whatsapp-qr', rotulo: 'Abrir no WhatsApp do escritório' },
}

export const SeloDaOrigem = ({ origem }: { origem: OrigemDaConversa }) => (
  <span data-selo={origem} className="rounded-full bg-slate-100 px-2 py-0.5 text-xs font-medium text-slate-700">
    {SELO_DA_ORIGEM[origem]}
  </span>
)

const VISTAS: readonly VistaDaCaixa[] = [
  { valor: 'todas', rotulo: 'Todas' },
  { valor: 'por-ler', rotulo: 'Por ler', mostra: ({ naoLidas }) => naoLidas > 0 },
  { valor: 'oficial', rotulo: SELO_DA_ORIGEM.oficial, mostra: ({ origem }) => origem === 'oficial' },
  { valor: 'qr', rotulo: SELO_DA_ORIGEM.qr, mostra: ({ origem }) => origem === 'qr' },
]

/** As conversas dos dois números; de cada um, só quem abre a tela dele. */
export function CaixaUnificadaPage() {
  const { ator } = useAuth()
  const conector = useEstadoDoConector()
  const [parametros, trocar] = useParametrosDaUrl()
  // Here the id carries its origin: a conversation started at the office arrives bare and gets the
  // `qr:` prefix. The link to the other screen goes the opposite way and uses `conversaId` alone.
  const abrir = (conversa: string) => trocar(comParametros({ conversa }))
  // Empty means none open. With one open, the title is hidden on screens below `lg`.
  const aberta = parametros.get('conversa') ?? ''
  // Also governs the connector badge and the button to start a conversation, which concern only
  // the office number.
  const abreQr = !!ator && abreTela(ator, 'whatsapp-qr')
  // Without an `ator` the list is empty, so no origin is requested.
  const origens: OrigemDaConversa[] = [
    ...(ator && abreTela(ator, 'whatsapp') ? (['oficial'] as const) : []),
    ...(abreQr ? (['qr'] as const) : []),
  ]
  return (
    <Pagina>
      <div className={aberta ? 'max-lg:hidden' : undefined}>
        <TituloDaPagina
          subtitulo="O atendimento oficial e o número do escritório numa lista só. A resposta sai pelo número da conversa."
          acoes={
            abreQr && (
              <>
                <SeloDoConector s={conector} />
                <BotaoComecarConversa aoAbrirConversa={id => abrir(`qr:${id}`)} />
              </>
            )
          }
        />
      </div>
      <CaixaDeConversas
        origens={origens}
        vistas={VISTAS}
        aberta={aberta}
        aoAbrir={abrir}
        naLinha={({ origem }) => <SeloDaOrigem origem={origem} />}
        naConversa={({ origem, conversaId }) => (
          <LinkDeRota to={`${TELAS_DA_ORIGEM[origem].tela}?${new URLSearchParams({ conversa: conversaId })}`}>
            {TELAS_DA_ORIGEM[origem].rotulo}
          </LinkDeRota>
        )}
        dicaSemNenhuma="Aqui aparecem as conversas do atendimento oficial e as do número do escritório."
      />
    </Pagina>
  )
}
