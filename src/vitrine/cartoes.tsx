/*
 * Shows dashboard cards in two settings side by side: on a normal screen and on a TV. The same
 * card components are used in both columns and receive no props; what changes is the context
 * around them, which carries the mode, the chart style and the limits of the block. All figures
 * are fixed sample text, so totals and percentages have to be kept consistent by hand.
 */
import { UserX, Wallet } from 'lucide-react'
import type { ReactNode } from 'react'
import { MemoryRouter } from 'react-router'
import { ContextoDoSelo } from '@/data/ui/graficos/SeloDaEmpresa'
import { type ContextoDoCartao, ContextoDoPainel, type ModoDoPainel } from '@/paineis/quadro/chao/usePainel'
import { estiloDosGraficos, paletaDaTv, variaveisDaTv } from '@/paineis/quadro/cores/temaDaTv'
import { CartaoSemLeitura } from '@/paineis/quadro/moldura/CartaoSemLeitura'
import { AlturaDoBloco, LinhasDoBloco, TituloProprioDoCartao } from '@/paineis/quadro/moldura/contextos'
import {
  LinhaDeTudoCerto,
  LinhaDoCartao,
  NumeroDoCartao,
  TextoApagado,
  TextoDoTom,
} from '@/paineis/quadro/moldura/linhas'
import { MaisDaLista } from '@/paineis/quadro/moldura/MaisDaLista'
import { MolduraDoCartao } from '@/paineis/quadro/moldura/MolduraDoCartao'
import { useJanelaDaLista } from '@/paineis/quadro/moldura/useJanelaDaLista'

/**
 * Five places times two shifts give ten distinct names, starting with 'Portaria dia' and 'Portaria
 * noite'. They serve as row keys, so they must stay unique.
 */
const POSTOS = ['Portaria', 'Doca', 'Garagem', 'Recepção', 'Ronda'].flatMap(lugar => [`${lugar} dia`, `${lugar} noite`])

/**
 * The hook gets the full count and answers with a window; slice draws from inicio up to but not
 * including fim, and the same window goes to MaisDaLista. As a component of its own, the hook runs
 * beneath whichever providers wrap the card. The tone follows the position in the window, not the
 * place: rows 0, 3, 6 and so on are 'ruim' and the rest 'atencao'.
 */
function Incompletos() {
  const janela = useJanelaDaLista(POSTOS.length)
  return (
    <MolduraDoCartao
      titulo="Postos incompletos agora"
      icone={<UserX />}
      tom="ruim"
      rodape="298 de 312 bateram ponto hoje (96%). Quem está de folga fica fora da conta."
      atalho={{ para: '/', texto: 'ver quem é' }}
    >
      {POSTOS.slice(janela.inicio, janela.fim).map((nome, i) => (
        <LinhaDoCartao key={nome} tom={i % 3 ? 'atencao' : 'ruim'}>
          <b>{nome}</b> <TextoApagado>· Hospital São Lucas</TextoApagado> — <b>1/3</b>
          <TextoDoTom tom="ruim"> · 2 faltando</TextoDoTom>
        </LinhaDoCartao>
      ))}
      <MaisDaLista de={janela} />
    </MolduraDoCartao>
  )
}

const Certo = () => (
  <MolduraDoCartao titulo="A operação de hoje" tom="bom">
    <LinhaDeTudoCerto>
      Todos os postos completos — <b>312/312</b> bateram ponto.
    </LinhaDeTudoCerto>
  </MolduraDoCartao>
)

/**
 * The two percentages have different bases. 1,070,912.84 of 1,303,330.86 is 82% of the whole
 * forecast, while the 98% in the footer counts only what is already due.
 */
const Recebido = () => (
  <MolduraDoCartao
    titulo="Recebido em março de 2026"
    icone={<Wallet />}
    tom="bom"
    rodape="36 de 50 faturas com vencimento em março · 98% do que já venceu está pago · o previsto inclui as ainda não emitidas · canceladas fora · valor bruto, sem o que cada cliente retém"
  >
    <NumeroDoCartao tom="bom" valor="R$ 1.070.912,84">
      <TextoApagado> de R$ 1.303.330,86 previstos (82%)</TextoApagado>
    </NumeroDoCartao>
  </MolduraDoCartao>
)

/**
 * Represents a reading that has finished and failed: carregando is false and erro carries the
 * text.
 */
const SemLeitura = () => (
  <CartaoSemLeitura
    titulo="Saldo em caixa"
    leitura={{ carregando: false, erro: 'Sem internet: o número aparece quando a conexão voltar.' }}
  />
)

/**
 * Feeds both the chart style in Painel and the TV palette below, so the two are derived from one
 * colour.
 */
const COR_DA_MARCA = '#2452c9'

/**
 * Supplies the panel context to the cards inside it. The tv flag is derived from modo, so the
 * chart style can't disagree with the mode. Because of the cast the compiler doesn't ask for
 * fields left out of this object: a card that starts reading another one needs it added here.
 */
const Painel = ({ modo, children }: { modo: ModoDoPainel; children: ReactNode }) => (
  <ContextoDoPainel
    value={
      {
        modo,
        estilo: estiloDosGraficos({ config: null, corDaMarca: COR_DA_MARCA, tv: modo === 'tv' }),
        linhasNoBloco: 5,
      } as ContextoDoCartao
    }
  >
    {children}
  </ContextoDoPainel>
)

/**
 * MemoryRouter gives the card shortcuts a router whose navigation leaves the browser address
 * alone. React Router rejects a router inside another, so this section can't be placed under one.
 * In the TV column, the height of 360 must match the h-90 box, which is 22.5rem or 360 px at a 16
 * px root, and the 5 lines repeat linhasNoBloco from Painel. The background reads a CSS variable,
 * so the palette variables are set on the same element.
 */
export const SecaoDeCartoes = () => (
  <MemoryRouter>
    <div className="grid items-start gap-4 lg:grid-cols-2">
      <Painel modo="tela">
        <div className="flex min-w-0 flex-col gap-4">
          <TituloProprioDoCartao value="Vigilância do centro">
            <ContextoDoSelo value="Ipê Portaria e Limpeza">
              <Incompletos />
            </ContextoDoSelo>
          </TituloProprioDoCartao>
          <Certo />
          <Recebido />
          <SemLeitura />
        </div>
      </Painel>
      <Painel modo="tv">
        <div
          className="flex min-w-0 flex-col gap-4 rounded-lg p-4"
          style={{ ...variaveisDaTv(paletaDaTv(null, COR_DA_MARCA)), backgroundColor: 'var(--tv-fundo)' }}
        >
          <LinhasDoBloco value={5}>
            <AlturaDoBloco value={360}>
              <div className="h-90">
                <ContextoDoSelo value="Ipê Portaria e Limpeza">
                  <Incompletos />
                </ContextoDoSelo>
              </div>
            </AlturaDoBloco>
          </LinhasDoBloco>
          <Certo />
          <SemLeitura />
        </div>
      </Painel>
    </div>
  </MemoryRouter>
)
