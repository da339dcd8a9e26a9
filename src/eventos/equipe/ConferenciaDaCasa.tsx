/*
 * Shows who is in the house on the night, grouped by function, and offers three team papers for
 * printing. The roster and the presences are merged into rows once per render; the filters then
 * narrow those rows for the list, while the summary goes on using the full set. The papers receive
 * both sets along with the event, the company and the visual identity, and each is built only when
 * its menu item is clicked. The filter values come from the screen's filter state and are checked
 * against the current options before use.
 */
import { recusarSe } from '@nuvem/comum/erros'
import { Printer } from 'lucide-react'
import type { Prestador } from '@/cadastro/prestador'
import { horaDoInstante } from '@/data/calendario/fuso'
import { useAgora } from '@/data/calendario/useAgora'
import { useDepoisDeLer } from '@/data/leituras/useDepoisDeLer'
import { abrirPapel } from '@/data/papel/abrir'
import { compararTexto, juntarClasses } from '@/data/texto/basico'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { MenuDeAcoes } from '@/data/ui/janelas/MenuDeAcoes'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { useFiltrosDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { MensagemVazia } from '@/data/ui/pagina/Vazio'
import { useIdentidadeVisual } from '@/shell/identidade/useIdentidadeVisual'
import { useEmissoraDosEventos } from '../noite/useEmissoraDosEventos'
import type { Evento } from '../tipos'
import type { PresencaDeEvento } from '../tiposDaNoite'
import {
  type PedidoDaConferencia,
  type PedidoDoPapelDaEquipe,
  papelDaConferenciaDaCasa,
  papelDaEquipe,
  papelDaSituacaoDaEquipe,
  TEXTOS_DA_CASA,
} from './papeisDaEquipe'
import { gruposDaCasaPorFuncao, type LinhaDaCasa, linhasDaCasa, resumoDaCasa } from './quemEstaNaCasa'
import { noRecorte, RECORTES_DA_CASA, recorteEmPalavras } from './recorteDaCasa'
import { hojeDaNoite } from './situacaoDaEquipe'

/**
 * Situations left out, such as `ja_saiu`, fall back to the grey chosen in `Pessoa`.
 */
const CORES: Partial<Record<LinhaDaCasa['situacao'], string>> = {
  na_casa: 'text-emerald-700',
  fora_da_escala: 'text-amber-800',
  nao_chegou: 'text-red-700',
}

/**
 * With an entry at 22:10 and an exit at 04:05 it gives " · 22:10 às 04:05"; with only the entry, "
 * · 22:10". Without an entry it is empty, so someone who hasn't arrived shows just the situation.
 */
const horarios = ({ entradaEm, saidaEm }: LinhaDaCasa): string =>
  entradaEm ? ` · ${horaDoInstante(entradaEm)}${saidaEm ? ` às ${horaDoInstante(saidaEm)}` : ''}` : ''

function Pessoa({ linha }: { linha: LinhaDaCasa }) {
  // The two notes beside the name are independent: someone standing in for another person shows
  // that name, and someone who confirmed but didn't come is marked so that the absence stands out.
  const { nome, situacao, substituindo, confirmouEnaoVeio } = linha
  return (
    <li className="flex flex-wrap items-baseline justify-between gap-x-3 py-1.5">
      <span className="min-w-0">
        {nome}
        {substituindo && <span className="text-sm text-slate-600"> no lugar de {substituindo}</span>}
        {confirmouEnaoVeio && <span className="text-sm text-slate-600"> tinha confirmado</span>}
      </span>
      <span className={juntarClasses('text-sm tabular-nums', CORES[situacao] ?? 'text-slate-600')}>
        {TEXTOS_DA_CASA[situacao]}
        {horarios(linha)}
      </span>
    </li>
  )
}

interface Props {
  evento: Evento
  /** As desta noite. */
  presencas: readonly PresencaDeEvento[]
  /**
   * Used here only for the papers; the list on screen is built without them.
   */
  prestadores: readonly Prestador[]
  /** As fichas, de que saem os CPFs dos papéis, ainda não chegaram. */
  lendoFichas: boolean
}

/** Quem está na casa agora, e os papéis da equipe. */
export function ConferenciaDaCasa({ evento, presencas, prestadores, lendoFichas }: Props) {
  // Needed only to decide which day the papers treat as today.
  const agora = useAgora()
  const layout = useIdentidadeVisual()
  const { emissora: empresa, carregando } = useEmissoraDosEventos()
  const [filtros, filtrar] = useFiltrosDaTela({ casa: 'todos', funcao: '' })
  const recorte = RECORTES_DA_CASA.find(({ valor }) => valor === filtros.casa)?.valor ?? 'todos'
  const todas = linhasDaCasa({ escalados: evento.escalados, presencas })
  // Taken from all the rows, not the filtered ones, so choosing a function doesn't remove the
  // others from the selector. Empty functions are dropped and repeats merged.
  const funcoes = [...new Set(todas.map(({ funcao }) => funcao).filter(Boolean))].sort(compararTexto)
  // A function chosen earlier may no longer be on the list, for instance when its last person
  // leaves the roster. It then counts as no choice, otherwise the screen would be empty under a
  // filter that can't be seen.
  const funcao = funcoes.includes(filtros.funcao) ? filtros.funcao : ''
  const linhas = todas.filter(noRecorte(recorte, funcao))

  const { gravar } = useGravacao()
  // Antes disso, o papel da casa sairia sem a empresa que o emite, e sem os CPFs.
  const leitura = { carregando: carregando || lendoFichas, erro: null }
  // The builder's parameter joins both request types, so a single object serves the three papers
  // and each reads the fields it needs.
  const abrir = useDepoisDeLer(
    leitura,
    (papelDe: (pedido: PedidoDaConferencia & PedidoDoPapelDaEquipe) => string, oQue: string) => {
      // `hojeDaNoite` and not the calendar date, since a night runs past midnight and the papers
      // change once it is over.
      const pedido = { evento, presencas, prestadores, layout, empresa, hojeISO: hojeDaNoite(evento, agora) }
      // `todas` feeds the totals and `linhas` the names, so a filtered paper can still state how
      // the whole house stands; `recorte` says in words which filter was used.
      const html = papelDe({ ...pedido, todas, linhas, recorte: recorteEmPalavras(recorte, funcao) })
      // Whatever reason `abrirPapel` gives for not opening is turned into a refusal, which
      // `gravar` receives as a failure.
      recusarSe(abrirPapel(html, oQue))
      return null
    },
  )
  // `qual` carries the arguments of `abrir`: the builder and the paper's name. The name is used
  // twice, in opening the paper and in the description of the action, as in "abrir a conferência".
  const papel = (id: string, rotulo: string, ...qual: Parameters<typeof abrir>) => ({
    id,
    rotulo,
    aoClicar: () => void gravar(() => abrir(...qual), `abrir ${qual[1]}`),
  })
  // The last of the three is for the coordination only, hence the warning in its label.
  const papeis = [
    papel('conferencia', 'Conferência da casa', papelDaConferenciaDaCasa, 'a conferência'),
    papel('equipe', 'Lista para a casa', papelDaEquipe, 'a lista da equipe'),
    papel('situacao', 'Situação da equipe (uso interno)', papelDaSituacaoDaEquipe, 'a situação da equipe'),
  ]

  return (
    <section aria-label="Quem está na casa" className="cartao flex min-w-0 flex-col gap-3">
      <div className="flex items-start gap-3">
        <div className="min-w-0 flex-1">
          <h2 className="font-semibold text-slate-900">Quem está na casa</h2>
          <p className="text-sm text-slate-600">{resumoDaCasa(todas, evento.vagas)}</p>
        </div>
        <MenuDeAcoes rotulo="Imprimir" icone={<Printer aria-hidden size={16} />} itens={papeis} />
      </div>
      <div className="flex flex-wrap items-center gap-3" data-sem-aviso>
        <Segmentos
          rotulo="Quem mostrar"
          valor={recorte}
          opcoes={RECORTES_DA_CASA}
          aoMudar={casa => filtrar({ casa })}
        />
        {funcoes.length > 1 && (
          <div className="w-full sm:w-56">
            <Selecao
              aria-label="Função"
              value={funcao}
              vazio="Todas as funções"
              opcoes={funcoes}
              aoEscolher={escolhida => filtrar({ funcao: escolhida })}
            />
          </div>
        )}
      </div>
      {!linhas.length && <MensagemVazia message="Ninguém neste recorte." />}
      {gruposDaCasaPorFuncao(linhas).map(({ funcao: nome, pessoas }) => (
        <div key={nome}>
          <h3 className="text-sm font-medium text-slate-700">
            {nome} <span className="font-normal text-slate-500">({pessoas.length})</span>
          </h3>
          <ul className="divide-y divide-slate-100">
            {pessoas.map(linha => (
              <Pessoa key={linha.prestadorId} linha={linha} />
            ))}
          </ul>
        </div>
      ))}
    </section>
  )
}
