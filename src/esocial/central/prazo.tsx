/*
 * Works out the deadline for transmitting an event and shows it in two forms, a short chip and a
 * detailed panel. Both go through usePrazoDoEvento, then let contagemDoPrazo turn the result and
 * today's date into a text and a state, and the state picks the colours. The chip disappears when
 * there is no deadline to count, while the panel can still explain why a date is missing.
 */
import { Clock } from 'lucide-react'
import { doCatalogo } from '@/cadastro/esocial/catalogoDeEventos'
import type { SituacaoDaFolhaNoEsocial } from '@/cadastro/esocial/competencia'
import { estaEmAberto } from '@/cadastro/esocial/situacoes'
import { useFonteDaBase } from '@/data/base/SincronizadorDaBase'
import { hoje } from '@/data/calendario/fuso'
import { competenciaPorExtenso } from '@/data/calendario/textos'
import { comInicialMaiuscula, juntarClasses } from '@/data/texto/basico'
import { contagemDoPrazo } from '../prazos/contagemDoPrazo'
import { fatoDeUmEvento } from '../prazos/fatoDeUmEvento'
import { type PrazoDoEvento, prazoDoFato } from '../prazos/prazoDoFato'
import type { EventoEsocial } from '../tipos'

const PERTO = { texto: 'text-amber-800', quadro: 'border-amber-200 bg-amber-50' }
const CALMO = { texto: 'text-slate-600', quadro: 'border-slate-200 bg-slate-50' }
/**
 * Each state contagemDoPrazo can return needs an entry here, since both components index it
 * without a fallback. texto colours the countdown and quadro the panel's frame.
 */
const CORES = {
  atrasado: { texto: 'text-red-700', quadro: 'border-red-200 bg-red-50' },
  hoje: PERTO,
  perto: PERTO,
  longe: CALMO,
  sem_prazo: CALMO,
}

/** Corre para o que o governo ainda não tem; a retificação corrige algo que já chegou. */
export function usePrazoDoEvento(evento: EventoEsocial): PrazoDoEvento | null {
  // The hook is called before any condition, because React needs the same hooks in the same order
  // on every render.
  const { linhas } = useFonteDaBase()
  const corre = estaEmAberto(evento) && evento.operacao !== 'retificacao'
  // Three conditions must hold: the event is still open, it is not a retificacao, and the
  // catalogue places it in the 'vinculo' family. A code absent from the catalogue fails the last
  // one and gives null.
  return corre && doCatalogo(evento.codigo)?.familia === 'vinculo' ? prazoDoFato(fatoDeUmEvento(evento), linhas) : null
}

interface Props {
  evento: EventoEsocial
}

export function ChipDoPrazo({ evento, className }: Props & { className?: string }) {
  const { texto, estado } = contagemDoPrazo(usePrazoDoEvento(evento), hoje())
  if (estado === 'sem_prazo') return null
  return (
    <span className={juntarClasses('inline-flex items-center gap-1 text-xs', CORES[estado].texto, className)}>
      <Clock aria-hidden size={12} /> {texto}
    </span>
  )
}

/**
 * Call it only with casoTexto filled in, as QuadroDoPrazo does; otherwise the word "undefined"
 * would end up in the sentence.
 */
function fraseDaRegra({ casoTexto, antesDaFolha, semRegra }: PrazoDoEvento): string {
  // The payroll part is cut because AntesDaFolha says it in a paragraph of its own: "até o dia 15,
  // e antes da folha" becomes "até o dia 15". A text without that phrase comes back whole, as
  // split then returns a single piece.
  const regra = antesDaFolha ? casoTexto?.split(', e antes da folha')[0] : casoTexto
  return `Regra: ${regra}${semRegra ? ' — o dia cai em dia sem expediente e a norma não diz se adia; confira com o contador' : ''}.`
}

type ComAFolha = { situacaoDaFolha?: SituacaoDaFolhaNoEsocial }

/**
 * Both 'fechando' and 'fechada' count as too late for the change to go first. Any other situation,
 * including an unknown one, gets the milder advice.
 */
const AntesDaFolha = ({ mes, situacaoDaFolha }: ComAFolha & { mes: string }) =>
  situacaoDaFolha === 'fechada' || situacaoDaFolha === 'fechando' ? (
    <p className="text-red-700">
      A folha de {mes} já foi fechada no eSocial: se esta alteração mexe no cálculo (salário, jornada), ela chega depois
      da folha — confira a remuneração do mês e retifique se preciso.
    </p>
  ) : (
    <p>Se a alteração mexe no cálculo (salário, jornada), mande antes da folha de {mes}.</p>
  )

/**
 * Unlike the chip, it does not hide on 'sem_prazo': a deadline without dia is shown with the
 * reason held in semPrazo. Only a null prazo removes the panel.
 */
export function QuadroDoPrazo({ evento, situacaoDaFolha }: Props & ComAFolha) {
  const prazo = usePrazoDoEvento(evento)
  if (!prazo) return null
  const { texto, estado } = contagemDoPrazo(prazo, hoje())
  return (
    <section className={juntarClasses('space-y-1 rounded-md border p-3 text-sm text-slate-700', CORES[estado].quadro)}>
      <h3 className="font-semibold text-slate-900">Prazo para transmitir ao governo</h3>
      {prazo.dia ? (
        <p className={juntarClasses('flex items-center gap-1.5 font-medium', CORES[estado].texto)}>
          <Clock aria-hidden size={14} /> {comInicialMaiuscula(texto)}
        </p>
      ) : (
        <p>Sem data: {prazo.semPrazo}.</p>
      )}
      {prazo.casoTexto && <p>{fraseDaRegra(prazo)}</p>}
      {prazo.suposto && <p>O sistema supôs: {prazo.suposto}.</p>}
      {prazo.alternativa && <p>{prazo.alternativa}</p>}
      {prazo.antesDaFolha && (
        <AntesDaFolha mes={competenciaPorExtenso(prazo.antesDaFolha)} situacaoDaFolha={situacaoDaFolha} />
      )}
      {prazo.norma && (
        <p className="text-xs">
          Fonte: {prazo.norma}
          {prazo.url && ' · '}
          {prazo.url && (
            <a href={prazo.url} target="_blank" rel="noreferrer" className="underline">
              manual oficial
            </a>
          )}
        </p>
      )}
    </section>
  )
}
