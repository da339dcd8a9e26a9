/*
 * Renders one use of a car as a row that expands into its details. The closed row sums up who,
 * when, how long and how far; the open one sets departure and return side by side and adds
 * warnings, refuelling, new damage, routes and printing. Whether it is open is decided by the
 * parent through `aberta` and `aoAbrir`, while the route display is a local choice inside the
 * details. Missing pieces, such as a use with no departure or no return, are given words instead
 * of being left blank.
 */
import { ChevronDown, Printer } from 'lucide-react'
import { useState } from 'react'
import { dataHoraBr } from '@/data/calendario/textos'
import { juntarClasses, pluralizar } from '@/data/texto/basico'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Selo } from '@/data/ui/avisos/Selo'
import { Botao } from '@/data/ui/pagina/Botao'
import type { RotuloDaConfirmacao } from '../regras/frota'
import { rotuloDaFinalidade } from '../regras/vistoria'
import type { Vistoria } from '../tipos'
import { duracaoDoUso } from '../usos/papelDosUsos'
import { RotasNoUso } from '../usos/RotasNoUso'
import { type ResumoDoUso, ROTULOS_DO_USO, resumoDosAbastecimentos } from '../usos/resumo'
import { TrajetoNoUso } from '../usos/TrajetoNoUso'
import { kmEmTexto, mudancaDoTanque, textoDaEntrega } from '../usos/textos'
import { fraseDaConfirmacao, TONS_DA_CONFIRMACAO, TONS_DO_USO } from './tons'

/**
 * Actions and lookups shared by the lists and rows, so that parents can spread them down in one
 * go.
 */
export interface GestosDoUso {
  conferencia: (vistoria: Vistoria) => RotuloDaConfirmacao
  aoVerVistoria: (vistoria: Vistoria) => void
  aoImprimir: (resumo: ResumoDoUso) => void
}

interface Props extends GestosDoUso {
  resumo: ResumoDoUso
  aberta: boolean
  aoAbrir: () => void
  comPlaca?: boolean
}

/**
 * `semEla` is the text shown when that side has no inspection, chosen by the caller because the
 * reason differs between departure and return.
 */
interface PropsDoLado extends Pick<Props, 'conferencia' | 'aoVerVistoria'> {
  titulo: string
  vistoria: Vistoria | null
  semEla: string
}

/**
 * One side of the use. With no inspection it stops at the title and `semEla`, before `conferencia`
 * is called, since that needs a real inspection.
 */
function Lado({ titulo, vistoria, semEla, conferencia, aoVerVistoria }: PropsDoLado) {
  if (!vistoria)
    return (
      <div className="min-w-0">
        <h4 className="text-xs font-semibold text-slate-600">{titulo}</h4>
        <p className="text-slate-500">{semEla}</p>
      </div>
    )
  const confirmacao = conferencia(vistoria)
  return (
    <div className="flex min-w-0 flex-col items-start gap-1">
      <h4 className="text-xs font-semibold text-slate-600">{titulo}</h4>
      <p className="tabular-nums">{[dataHoraBr(vistoria.em), kmEmTexto(vistoria.km)].filter(Boolean).join(' · ')}</p>
      <p className="text-slate-600">
        {[vistoria.motoristaNome, textoDaEntrega(vistoria.entrega)].filter(Boolean).join(' · ')}
      </p>
      <Selo tom={TONS_DA_CONFIRMACAO[confirmacao.tom]} quebra>
        {fraseDaConfirmacao(confirmacao)}
      </Selo>
      <Botao variante="secundario" onClick={() => aoVerVistoria(vistoria)}>
        Ver a vistoria
      </Botao>
    </div>
  )
}

/**
 * Mounted only while the row is open, so closing the row also forgets whether the route was being
 * shown.
 */
function Detalhes({ resumo, conferencia, aoVerVistoria, aoImprimir }: Props) {
  const { uso, comparacao, avisos, codigo } = resumo
  // Zero here can mean no new damage or no comparison at all. That is why the sentence below tests
  // `comparacao` first: without one, claiming "Nenhuma avaria nova" would be unfounded.
  const novas = comparacao?.novas.length ?? 0
  // When falsy, the fuel part is filtered out of the joined line, along with an empty refuelling
  // summary.
  const tanque = mudancaDoTanque(uso)
  const lado = { conferencia, aoVerVistoria }
  // The route component is not rendered until asked for, so opening a row does not by itself start
  // whatever work it does.
  const [comTrajeto, setComTrajeto] = useState(false)
  return (
    <div className="flex flex-col gap-3 border-t border-slate-100 px-3 py-3 text-sm">
      {avisos.length > 0 && (
        <Aviso gravidade="atencao">
          <b className="font-semibold">Para conferir</b>
          <ul className="list-disc pl-4">
            {avisos.map(aviso => (
              <li key={aviso}>{aviso}</li>
            ))}
          </ul>
        </Aviso>
      )}
      <div className="grid gap-4 sm:grid-cols-2">
        <Lado
          titulo="Saída"
          vistoria={uso.retirada}
          semEla={uso.retiradaForaDaLista ? 'saiu antes deste período' : 'sem saída registrada'}
          {...lado}
        />
        <Lado
          titulo="Volta"
          vistoria={uso.devolucao}
          semEla={uso.estado === 'em-uso' ? 'ainda não voltou' : 'sem volta registrada'}
          {...lado}
        />
      </div>
      {uso.retirada && <p>{rotuloDaFinalidade(uso.retirada.finalidade)}</p>}
      <p className="text-slate-600">
        {[resumoDosAbastecimentos(resumo), tanque && `Combustível: ${tanque}`].filter(Boolean).join(' · ')}
      </p>
      {comparacao && (
        <p className={novas ? 'text-red-700' : 'text-emerald-700'}>
          {novas ? `${pluralizar(novas, 'avaria nova', 'avarias novas')} no uso` : 'Nenhuma avaria nova no uso'}
        </p>
      )}
      {uso.retirada && <RotasNoUso retiradaId={uso.retirada.id} kmPainel={uso.kmRodado} />}
      {comTrajeto && <TrajetoNoUso uso={uso} />}
      <div className="flex flex-wrap items-center gap-3">
        <Botao variante="secundario" aria-expanded={comTrajeto} onClick={() => setComTrajeto(!comTrajeto)}>
          {comTrajeto ? 'Fechar o trajeto' : 'Ver o trajeto'}
        </Botao>
        <Botao variante="secundario" icone={<Printer aria-hidden size={16} />} onClick={() => aoImprimir(resumo)}>
          Relatório
        </Botao>
        <span className="text-xs text-slate-600">Uso {codigo}</span>
      </div>
    </div>
  )
}

/**
 * The whole summary is a single button, and the details sit outside it because they contain
 * buttons of their own. All props are forwarded to them as received.
 */
export function LinhaDoUso(props: Props) {
  const { resumo, aberta, aoAbrir, comPlaca = true } = props
  const { uso, motorista, avisos } = resumo
  // A missing departure shows "—". A missing return shows "agora" if the use is still "em-uso" and
  // "—" otherwise, so an ended use without a return is not presented as ongoing. For example, a
  // departure with no return in state "em-uso" reads as its date, an arrow and "agora".
  const { retirada, devolucao, estado } = uso
  return (
    <article className="cartao p-0">
      <button
        type="button"
        aria-expanded={aberta}
        onClick={aoAbrir}
        className="flex w-full items-center gap-3 rounded-lg px-3 py-2.5 text-left text-sm hover:bg-slate-50"
      >
        <span className="flex min-w-0 flex-1 flex-wrap items-center gap-x-4 gap-y-0.5">
          {comPlaca && (
            <span className="min-w-0">
              <b className="font-semibold">{uso.placa || 'Sem placa'}</b>{' '}
              <span className="text-slate-600">{uso.modelo}</span>
            </span>
          )}
          <span>{motorista}</span>
          <span className="text-slate-600 tabular-nums">
            {retirada ? dataHoraBr(retirada.em) : '—'} →{' '}
            {devolucao ? dataHoraBr(devolucao.em) : estado === 'em-uso' ? 'agora' : '—'}
          </span>
          <span className="text-slate-600 tabular-nums">
            {[uso.minutos !== null && duracaoDoUso(uso.minutos), kmEmTexto(uso.kmRodado)].filter(Boolean).join(' · ')}
          </span>
          {/* No telefone, os selos têm a linha deles: ao lado, o nome ficaria em tiras. */}
          <span className="flex gap-1 max-sm:basis-full max-sm:pt-1 sm:ml-auto">
            {avisos.length > 0 && <Selo tom="atencao">Para conferir</Selo>}
            <Selo tom={TONS_DO_USO[estado]}>{ROTULOS_DO_USO[estado]}</Selo>
          </span>
        </span>
        <ChevronDown
          aria-hidden
          size={16}
          className={juntarClasses('shrink-0 text-slate-500 transition-transform', aberta && 'rotate-180')}
        />
      </button>
      {aberta && <Detalhes {...props} />}
    </article>
  )
}
