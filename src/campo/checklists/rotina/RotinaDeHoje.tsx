/*
 * Draws today's checklists for the person signed in, one card each, and hands the chosen model to
 * the parent through aoComecar. useRotinaDeHoje supplies the list already classified and sorted
 * with the done ones last, so nothing here decides whether an item is late. The cards only turn
 * that situation into text and colour. An error is shown ahead of the loading state, and the empty
 * message appears only once both are ruled out.
 */
import { CircleCheck, ClipboardCheck, Play } from 'lucide-react'
import { useEffect } from 'react'
import { prepararLeitor } from '@/data/aparelho/camera'
import { horaDoInstante } from '@/data/calendario/fuso'
import { juntarClasses, pluralizar } from '@/data/texto/basico'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { ListaLonga } from '@/data/ui/listas/ListaLonga'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { lerModelo, type ModeloChecklist } from '../checklistMotor'
import { horaLimiteDe } from '../rotinaDosChecklists'
import { jaFoiFeito, type ParaFazerHoje, useRotinaDeHoje } from './useRotinaDeHoje'

/** "12 itens · 3 áreas". */
function tamanhoDoModelo(modelo: ModeloChecklist): string {
  const { itens, secoes } = lerModelo(modelo)
  // A single section adds nothing, so its part becomes false and is filtered out: 12 items in 1
  // section read "12 itens", in 3 sections "12 itens · 3 áreas".
  return [`${itens.length} itens`, secoes.length > 1 && `${secoes.length} áreas`].filter(Boolean).join(' · ')
}

const prazo = ({ modelo, situacao, semServico }: ParaFazerHoje): string => {
  // The model here still carries its own horaLimite, even where the hook ignored it because nobody
  // is expected. Without this blank, such a card would show a deadline that its situation does not
  // follow.
  const hora = semServico ? '' : horaLimiteDe(modelo)
  return hora && `${situacao === 'vencido' ? 'venceu às' : 'até'} ${hora}`
}

interface PropsDoCartao {
  item: ParaFazerHoje
  aoComecar: () => void
}

function CartaoDaRotina({ item, aoComecar }: PropsDoCartao) {
  const { modelo, nome, situacao, em } = item
  const feito = jaFoiFeito(item)
  const rotulo = feito ? 'De novo' : 'Começar'
  // Parts that come out empty, such as a missing deadline or place, are dropped before joining, so
  // no stray separator is left. A done item whose time is unknown has em as "" and shows a dash.
  const detalhes = [
    tamanhoDoModelo(modelo),
    feito ? `feito às ${horaDoInstante(em) || '—'}` : prazo(item),
    modelo.postoNome || modelo.clienteNome,
  ]
  return (
    <article
      className={juntarClasses('cartao flex h-full items-center gap-3', situacao === 'vencido' && 'border-red-400')}
    >
      {feito && <CircleCheck aria-label="Feito hoje" size={20} className="shrink-0 text-emerald-700" />}
      <div className="min-w-0 flex-1 break-words">
        <h3 className="font-medium text-slate-900">{nome}</h3>
        <p className={juntarClasses('text-sm', situacao === 'vencido' ? 'text-red-700' : 'text-slate-600')}>
          {detalhes.filter(Boolean).join(' · ')}
        </p>
      </div>
      <Botao
        variante={feito ? 'secundario' : 'primario'}
        icone={<Play aria-hidden size={16} />}
        aria-label={`${rotulo} ${nome}`}
        onClick={aoComecar}
      >
        {rotulo}
      </Botao>
    </article>
  )
}

export function RotinaDeHoje({ aoComecar }: { aoComecar: (modelo: ModeloChecklist) => void }) {
  const { itens, carregando, erro } = useRotinaDeHoje()
  // Reducing the list to a boolean keeps the effect from running again each time the hook builds a
  // new array, which happens as the clock moves.
  const pedeQr = itens.some(({ modelo }) => modelo.exigirQr)
  useEffect(() => {
    // Getting the reader ready is only a head start, so a failure is swallowed and the list stays
    // usable. The effect has to stay above the early returns, because hooks must run in the same
    // order on each render.
    if (pedeQr) prepararLeitor().catch(() => {})
  }, [pedeQr])
  if (erro) return <ErroComTentar mensagem={mensagemDeErro(erro, 'ler os checklists')} />
  if (carregando) return <Esqueleto linhas={4} altura="h-16" />
  if (!itens.length)
    return (
      <Vazio
        icone={<ClipboardCheck />}
        titulo="Nenhum checklist para hoje"
        dica="Aqui aparecem os do seu posto e os que estão no seu nome."
      />
    )
  // Items where nobody is expected are left out of the count, so the line can say all is done
  // while such a card still offers "Começar".
  const faltam = itens.filter(item => !jaFoiFeito(item) && !item.semServico).length
  return (
    <section aria-label="Checklists de hoje" className="flex flex-col gap-3">
      <p className="text-sm text-slate-600">
        {faltam ? `${pluralizar(faltam, 'checklist', 'checklists')} por fazer hoje` : 'Tudo feito por hoje.'}
      </p>
      <ListaLonga
        itens={itens}
        idDe={({ modeloId }) => modeloId}
        className="grid gap-3 pb-3 lg:grid-cols-2"
        alturaDoItem={80}
      >
        {item => <CartaoDaRotina item={item} aoComecar={() => aoComecar(item.modelo)} />}
      </ListaLonga>
    </section>
  )
}
