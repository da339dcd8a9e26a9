/*
 * Renders one checklist as a report: score ring, presence, summary, failed items, then the items
 * of each area, remarks and signature. Failed items appear twice on purpose: first in full with
 * their correction, then as a short line within their area. How a photo or video is displayed is
 * left to the caller through ComoMostrar, so the same layout serves signed-in staff and clients
 * with a link. Score and band are computed from the execution at render time instead of being
 * received as props.
 */
import { CircleCheck, Clock } from 'lucide-react'
import type { ReactNode } from 'react'
import { hoje } from '@/data/calendario/fuso'
import { agruparPor } from '@/data/empresa/agruparPor'
import { juntarClasses } from '@/data/texto/basico'
import { Selo } from '@/data/ui/avisos/Selo'
import { AnelDaNota } from '../AnelDaNota'
import { type AcaoDoChecklist, situacaoDaAcao, textoDaAcao } from '../acoes'
import { type ExecucaoLida, faixaDaNota, type ItemLido, notaDaExecucao, type ResultadoDoItem } from '../checklistMotor'
import { resumoDaExecucao, textoDaPresenca } from '../resumos'

/**
 * Typed as a Record over the result type, so a new kind of result fails to compile until it gets a
 * text and a colour here.
 */
const SITUACOES: Record<ResultadoDoItem, { texto: string; cor: string }> = {
  conforme: { texto: 'Em ordem', cor: 'text-emerald-700' },
  'nao-conforme': { texto: 'Atenção', cor: 'font-semibold text-red-700' },
  na: { texto: 'Não se aplica', cor: 'text-slate-600' },
  informado: { texto: 'Registrado', cor: 'text-indigo-700' },
}

/** Como se mostra um arquivo pelo caminho: quem tem conta o lê de um jeito, e o cliente, de outro. */
export interface ComoMostrar {
  /**
   * The returned node is used directly as a list child, so implementations should give it a key,
   * such as the path.
   */
  foto: (caminho: string, titulo: string) => ReactNode
  video: (caminho: string, titulo: string) => ReactNode
}

/**
 * The action may be undefined but can't be left out, which makes the caller look it up for each
 * failed item.
 */
interface PropsDaFalha {
  item: ItemLido
  acao: AcaoDoChecklist | undefined
  mostrar: ComoMostrar
}

/**
 * A missing or cancelled action renders nothing, so the failed item stands without a correction
 * box.
 */
function Correcao({ item, acao, mostrar }: PropsDaFalha) {
  if (!acao || acao.status === 'cancelada') return null
  // Whether the action is resolved decides the colours, the icon and whether the photos of the
  // correction appear.
  const resolvida = situacaoDaAcao(acao, hoje()) === 'resolvida'
  // An unresolved action, or one without a resolution, falls back to an empty object, and the
  // defaults turn that into two empty lists. The length test and the maps below then need no
  // further checks.
  const { fotos = [], videos = [] } = (resolvida && acao.resolucao) || {}
  const depois = `${item.nome} — depois da correção`
  return (
    <div
      className={juntarClasses(
        'rounded-md px-3 py-2 text-sm',
        resolvida ? 'bg-emerald-50 text-emerald-900' : 'bg-amber-50 text-amber-950',
      )}
    >
      <p className="flex items-start gap-2">
        {resolvida ? (
          <CircleCheck aria-hidden size={16} className="mt-0.5 shrink-0" />
        ) : (
          <Clock aria-hidden size={16} className="mt-0.5 shrink-0" />
        )}
        {textoDaAcao(acao, hoje())}
      </p>
      {fotos.length + videos.length > 0 && (
        <div className="mt-2 flex flex-wrap gap-2">
          {fotos.map(caminho => mostrar.foto(caminho, depois))}
          {videos.map(caminho => mostrar.video(caminho, depois))}
        </div>
      )}
    </div>
  )
}

/**
 * The full account of a failure: value, remarks, media and correction. Item leaves out the remarks
 * and media of failed entries because they are shown here, so removing them from this component
 * would drop them from the screen.
 */
function Falha({ item, acao, mostrar }: PropsDaFalha) {
  const { nome, critico, valor, obs, fotos, videos } = item
  return (
    <li className="flex flex-col gap-2 border-l-4 border-red-600 pl-3">
      <p className="font-medium text-slate-900">
        {critico && <Selo tom="grave">Crítico</Selo>} {nome}
      </p>
      {valor && <p className="text-sm text-slate-700">Registrado: {valor}</p>}
      {obs && <p className="text-sm whitespace-pre-line text-slate-700">{obs}</p>}
      {fotos.length + videos.length > 0 && (
        <div className="flex flex-wrap gap-2">
          {fotos.map(caminho => mostrar.foto(caminho, nome))}
          {videos.map(caminho => mostrar.video(caminho, nome))}
        </div>
      )}
      <Correcao item={item} acao={acao} mostrar={mostrar} />
    </li>
  )
}

/**
 * One line in the area listing. The value is printed for failed items as well; remarks and media
 * are not.
 */
const Item = ({ item, mostrar }: Omit<PropsDaFalha, 'acao'>) => {
  const { nome, resultado, valor, obs, fotos, videos } = item
  const { texto, cor } = SITUACOES[resultado]
  const falhou = resultado === 'nao-conforme'
  return (
    <li className="py-2">
      <div className="flex items-start justify-between gap-3">
        <span className="min-w-0 text-slate-900">
          {nome}
          {valor && <span className="text-slate-600"> — {valor}</span>}
        </span>
        <span className={juntarClasses('shrink-0 text-sm', cor)}>{texto}</span>
      </div>
      {/* As do que falhou estão nos pontos de atenção. */}
      {!falhou && obs && <p className="text-sm whitespace-pre-line text-slate-600">{obs}</p>}
      {!falhou && fotos.length + videos.length > 0 && (
        <div className="mt-2 flex flex-wrap gap-2">
          {fotos.map(caminho => mostrar.foto(caminho, nome))}
          {videos.map(caminho => mostrar.video(caminho, nome))}
        </div>
      )}
    </li>
  )
}

interface Props {
  execucao: ExecucaoLida
  acoes: readonly AcaoDoChecklist[]
  mostrar: ComoMostrar
}

/** O relatório de um checklist na tela, para a central e para o cliente. */
export function RelatorioDoChecklist({ execucao, acoes, mostrar }: Props) {
  const { itens, meta, presenca, observacoes, assinatura } = execucao
  // Computed once and passed to both the band and the summary, so the ring, the heading and the
  // sentences agree with each other.
  const nota = notaDaExecucao(execucao)
  // The colour depends on the band, so it goes in as an inline style rather than a class name.
  const { nome, cor } = faixaDaNota(nota, meta)
  // This list drives the attention section, which disappears when no item failed. Each failure
  // takes the first action with the same itemId, so a second action for that item would not be
  // displayed.
  const falhos = itens.filter(({ resultado }) => resultado === 'nao-conforme')
  // Summary sentences are used as their own keys and therefore have to differ from one another.
  // Area names become headings only when there are two or more areas; with a single one the
  // heading is 'Itens conferidos', since naming the lone section would add nothing.
  return (
    <div className="flex flex-col gap-5">
      <section aria-label="Nota" className="flex items-center gap-4">
        <AnelDaNota {...nota} meta={meta} tamanho={88} />
        <div className="min-w-0">
          <p className="text-lg font-semibold" style={{ color: cor }}>
            {nome}
          </p>
          {presenca && (
            <p
              className={juntarClasses(
                'text-sm',
                presenca.situacao === 'conferido' ? 'text-emerald-700' : 'text-amber-800',
              )}
            >
              {textoDaPresenca(presenca)}
            </p>
          )}
        </div>
      </section>
      <section aria-label="Resumo" className="flex flex-col gap-1.5 text-slate-700">
        {resumoDaExecucao(execucao, nota).map(frase => (
          <p key={frase}>{frase}</p>
        ))}
      </section>
      {falhos.length > 0 && (
        <section>
          <h3 className="mb-2 font-semibold text-slate-900">Pontos de atenção ({falhos.length})</h3>
          <ul className="flex flex-col gap-4">
            {falhos.map(item => (
              <Falha
                key={item.itemId}
                item={item}
                acao={acoes.find(({ itemId }) => itemId === item.itemId)}
                mostrar={mostrar}
              />
            ))}
          </ul>
        </section>
      )}
      {[...agruparPor(itens, ({ secao }) => secao)].map(([secao, doGrupo], _, areas) => (
        <section key={secao}>
          <h3 className="font-semibold text-slate-900">{areas.length > 1 ? secao : 'Itens conferidos'}</h3>
          <ul className="divide-y divide-slate-200">
            {doGrupo.map(item => (
              <Item key={item.itemId} item={item} mostrar={mostrar} />
            ))}
          </ul>
        </section>
      ))}
      {observacoes && (
        <section>
          <h3 className="font-semibold text-slate-900">Observações de quem fez</h3>
          <p className="whitespace-pre-line text-slate-700">{observacoes}</p>
        </section>
      )}
      {assinatura && (
        <figure>
          <img src={assinatura.dataUrl} alt="Assinatura" className="h-20" />
          <figcaption className="text-sm text-slate-600">{assinatura.nome}</figcaption>
        </figure>
      )}
    </div>
  )
}
