/*
 * Presents the trails, which are ordered sets of aulas: a card that summarises one and opens it,
 * and its page with what it teaches, the aula to go on with and the numbered list. Both take their
 * totals from progressoDaTrilha, so the card and the page agree. The page also works out the
 * progress of each aula, which it needs to choose the next one.
 */
import { pluralizar } from '@/data/texto/basico'
import { BotaoDeLink } from '@/data/ui/pagina/Botao'
import { enderecoDaAula, enderecoDaTrilha } from '../aulas/enderecos'
import { midiaDaAula } from '../aulas/midiaDaAula'
import {
  duracaoEmTexto,
  type ProgressoDasAulas,
  progressoDaAula,
  progressoDaTrilha,
  type TrilhaComAulas,
} from '../aulas/progressoDasAulas'
import { BarraDeProgresso } from './BarraDeProgresso'
import { CompartilharLink } from './CompartilharLink'
import { ListaDeAulas } from './ListaDeAulas'

const quantasAulas = (n: number) => pluralizar(n, 'aula', 'aulas')

interface PropsDoCartao {
  t: TrilhaComAulas
  progresso: ProgressoDasAulas
  abrir: () => void
}

export function CartaoDaTrilha({ t, progresso, abrir }: PropsDoCartao) {
  const { trilha, aulas } = t
  const { segundos, comecou, total, pct } = progressoDaTrilha(t, progresso)
  // If the trail's chosen cover is not among its aulas, the first one lends its own. With no aulas
  // this is undefined, and the card goes without an image.
  const daCapa = aulas.find(({ id }) => id === trilha.capa) ?? aulas[0]
  return (
    <button
      type="button"
      onClick={abrir}
      className="cartao flex flex-col overflow-hidden p-0 text-left transition-colors hover:border-slate-300 hover:bg-slate-50"
    >
      {daCapa && (
        <img
          src={midiaDaAula(daCapa).capa}
          alt=""
          width={480}
          height={300}
          loading="lazy"
          className="h-auto w-full border-b border-slate-200"
        />
      )}
      <span className="flex w-full flex-1 flex-col p-3.5">
        <span className="text-xs font-medium text-marca-700">{trilha.funcao}</span>
        <span className="font-semibold text-slate-900">{trilha.titulo}</span>
        <span className="line-clamp-2 text-slate-600">{trilha.resumo}</span>
        <span className="mt-auto pt-2 text-xs text-slate-600">
          {quantasAulas(total)} · {duracaoEmTexto(segundos)}
          {comecou && ` · ${pct}% visto`}
        </span>
        {comecou && <BarraDeProgresso rotulo={`Trilha ${trilha.titulo}: ${pct}%`} pct={pct} />}
      </span>
    </button>
  )
}

interface PropsDaTrilha {
  t: TrilhaComAulas
  empresa: string
  progresso: ProgressoDasAulas
}

export function PaginaDaTrilha({ t, empresa, progresso }: PropsDaTrilha) {
  // When daPessoa is false, the trail is presented as one to send to the team.
  const { trilha, aulas, daPessoa } = t
  // Here comecou concerns the trail as a whole: it switches the button between 'Começar' and
  // 'Continuar', and the line below between the plain count and the percentage.
  const { segundos, feitas, comecou, total, pct } = progressoDaTrilha(t, progresso)
  // Keeps the trail's order, on which the choice of the next aula depends.
  const andamento = aulas.map(aula => ({ aula, ...progressoDaAula(midiaDaAula(aula), progresso) }))
  const porAcabar = andamento.filter(({ concluida }) => !concluida)
  // An aula already under way comes before an untouched one, even if it is further down. With the
  // first finished, the second untouched and the third half watched, the third is chosen; with
  // none under way, it is the first unfinished one. When all are finished this is undefined and
  // the button disappears.
  const seguinte = (porAcabar.find(aula => aula.comecou) ?? porAcabar[0])?.aula
  return (
    <div className="flex max-w-3xl flex-col gap-5">
      <header>
        <p className="text-sm font-medium text-marca-700">
          {trilha.funcao}
          {!daPessoa && ' · para mandar à equipe'}
        </p>
        <h2 className="text-xl font-semibold text-slate-900">{trilha.titulo}</h2>
        <p className="text-slate-600">{trilha.resumo}</p>
      </header>
      <section>
        <h3 className="font-semibold text-slate-900">O que você aprende</h3>
        <ul className="mt-1 text-slate-700">
          {trilha.aprende.map(texto => (
            <li key={texto}>— {texto}</li>
          ))}
        </ul>
      </section>
      <div className="flex flex-wrap items-start gap-2">
        {seguinte && (
          <BotaoDeLink variante="primario" href={enderecoDaAula(seguinte, progresso, empresa)}>
            {comecou ? 'Continuar a trilha' : 'Começar a trilha'}
          </BotaoDeLink>
        )}
        <CompartilharLink caminho={enderecoDaTrilha(trilha.id, empresa)} texto={`Aulas: ${trilha.titulo}`} />
      </div>
      <div className="text-slate-600">
        {comecou ? `${pct}% visto · ${feitas} de ${total} concluídas` : quantasAulas(total)}
        {` · ${duracaoEmTexto(segundos)} no total`}
        {comecou && <BarraDeProgresso rotulo={`Trilha: ${pct}% vista`} pct={pct} />}
      </div>
      <ListaDeAulas
        aulas={aulas}
        empresa={empresa}
        progresso={progresso}
        numerada
        semPara
        rotulo={`Aulas da trilha ${trilha.titulo}`}
      />
    </div>
  )
}
