/*
 * Sums up an open personnel file in two cards: how complete the registration is, and which
 * deadlines have passed or are near. The component subscribes to the person's documents and
 * vacations, derives both results in one memo and hands them to a purely visual component. Each
 * missing item and each alert carries the tab where it is settled, and clicking it calls back to
 * the file to switch there. Nothing is shown without full read permission, after a read error or
 * before both collections have arrived.
 */
import { onde } from '@nuvem/cliente/banco'
import { TriangleAlert } from 'lucide-react'
import { useMemo } from 'react'
import { comAsDeAntes } from '@/afastamentos/ferias/deAntesDoSistema'
import { hoje as diaDeHoje } from '@/data/calendario/fuso'
import { useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { juntarClasses } from '@/data/texto/basico'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import type { ChaveDaAba, PropsDaAba } from '../ficha/tipos'
import { situacaoDosPapeis } from '../papeis/situacaoDosPapeis'
import { ehEmpregado } from '../vinculo'
import { type Completude, completudeDaFicha } from './completude'
import { type PrazoDaFicha, prazosDaFicha, resumoDasFerias, type TomDoPrazo } from './prazosDaFicha'

/**
 * Colours the icon alone; the text beside it turns red just for vencido. The Record type forces an
 * entry here when a new tone is added.
 */
const COR_DO_AVISO: Record<TomDoPrazo, string> = {
  vencido: 'text-red-600',
  atencao: 'text-amber-600',
  info: 'text-slate-400',
}

/**
 * completude and alertas must match the keys returned by the memo in ResumoDaFicha, which spreads
 * its result straight into these props.
 */
interface PropsDosCartoes {
  completude: Completude
  alertas: readonly PrazoDaFicha[]
  /**
   * Receives the tab key stored in the item itself, so the cards hold no knowledge of which tab
   * settles what.
   */
  aoIrPara: (aba: ChaveDaAba) => void
}

/**
 * Draws from props without computing anything. Green depends on faltando being empty, not on
 * percentual reaching 100, so a rounded percentage cannot make an incomplete file look finished.
 * The same percentual feeds the text and the bar, and the bar is styled twice because WebKit and
 * Firefox use different pseudo-elements.
 */
const CartoesDoResumo = ({ completude: { percentual, total, faltando }, alertas, aoIrPara }: PropsDosCartoes) => (
  <div className="grid gap-4 lg:grid-cols-2">
    <section aria-label="Cadastro completo" className="cartao flex items-start gap-4">
      <div className="w-16 shrink-0">
        <p
          className={juntarClasses(
            'text-2xl leading-7 font-semibold tabular-nums',
            faltando.length ? 'text-slate-900' : 'text-emerald-700',
          )}
        >
          {percentual}%
        </p>
        <progress
          aria-label="Cadastro completo"
          max={100}
          value={percentual}
          className={juntarClasses(
            'mt-1.5 block h-1.5 w-full appearance-none overflow-hidden rounded-full bg-slate-200',
            '[&::-webkit-progress-bar]:bg-slate-200',
            faltando.length
              ? '[&::-moz-progress-bar]:bg-marca-600 [&::-webkit-progress-value]:bg-marca-600'
              : '[&::-moz-progress-bar]:bg-emerald-600 [&::-webkit-progress-value]:bg-emerald-600',
          )}
        />
      </div>
      <div className="min-w-0 flex-1 text-sm">
        <h3 className="font-semibold text-slate-900">Cadastro completo</h3>
        {faltando.length === 0 ? (
          <p className="text-slate-600"> Nada faltando nos {total} itens conferidos.</p>
        ) : (
          <>
            <p className="text-slate-600">
              Faltam {faltando.length} de {total}:
            </p>
            <ul className="mt-1.5 flex flex-wrap gap-1.5">
              {faltando.map(({ chave, rotulo, aba }) => (
                <li key={chave}>
                  <button
                    type="button"
                    onClick={() => aoIrPara(aba)}
                    className="rounded-full border border-slate-300 bg-white px-2.5 py-0.5 text-xs font-medium text-slate-700 hover:border-marca-500 hover:bg-marca-50 hover:text-marca-800 pointer-coarse:py-2"
                  >
                    {rotulo}
                  </button>
                </li>
              ))}
            </ul>
          </>
        )}
      </div>
    </section>
    <section aria-label="Prazos" className="cartao text-sm">
      <h3 className="font-semibold text-slate-900">Prazos</h3>
      {alertas.length === 0 ? (
        <p className="text-slate-600"> Nenhum prazo vencido ou vencendo nos próximos 30 dias.</p>
      ) : (
        <ul className="-mx-2 mt-1">
          {alertas.map(({ chave, tom, aba, texto }) => (
            <li key={chave}>
              <button
                type="button"
                onClick={() => aoIrPara(aba)}
                className="flex w-full items-start gap-2 rounded-md px-2 py-1 text-left hover:bg-slate-50 pointer-coarse:py-2.5"
              >
                <TriangleAlert aria-hidden size={15} className={juntarClasses('mt-0.5 shrink-0', COR_DO_AVISO[tom])} />
                <span className={tom === 'vencido' ? 'text-red-700' : 'text-slate-800'}>{texto}</span>
              </button>
            </li>
          ))}
        </ul>
      )}
    </section>
  </div>
)

/** O que falta e o que vence na ficha aberta, com o caminho até a aba em que se resolve. */
export function ResumoDaFicha({ ficha: { guardada: ficha, irParaAba, pode } }: PropsDaAba) {
  // hoje is also a dependency of the memo below, so a render on a new day recounts the deadlines
  // even if no record changed.
  const hoje = diaDeHoje()
  // Do quadro reduzido pareceria faltar quase tudo.
  const guardada = pode.lerTudo ? ficha : null
  // Hooks have to run on every render, so the filter is built even without a readable file; the
  // fallback id just fills the argument while semColecao takes the place of the collection.
  const daPessoa = onde('funcionarioId', '==', guardada?.id ?? '')
  // Passing semColecao keeps the hook call in place, as React requires, without naming a
  // collection this user may not read.
  const documentos = useCollection(guardada ? 'funcionarios_documentos' : semColecao, daPessoa)
  const ferias = useCollection(guardada ? 'ferias' : semColecao, daPessoa)
  // Both cards are derived together from the same records and the same day. Document data enters
  // through papeis and affects completeness alone; vacations affect the alerts alone.
  const resumo = useMemo(() => {
    if (!guardada) return null
    const papeis = situacaoDosPapeis(guardada, documentos.data, hoje)
    return {
      completude: completudeDaFicha(guardada, papeis),
      alertas: prazosDaFicha(guardada, {
        hoje,
        ferias: ehEmpregado(guardada)
          ? resumoDasFerias(guardada.admissao, comAsDeAntes(guardada, ferias.data), hoje)
          : null,
      }),
    }
  }, [guardada, documentos.data, ferias.data, hoje])
  // Antes de os papéis e as férias chegarem, tudo pareceria faltar.
  if (!resumo || documentos.erro || ferias.erro) return null
  // Errors and missing permission were handled above, so this branch covers waiting only. The memo
  // has already run on partial data by now, and returning the skeleton keeps that premature result
  // off the screen.
  if (documentos.carregando || ferias.carregando)
    return (
      <div className="grid gap-4 lg:grid-cols-2">
        {['completude', 'prazos'].map(cartao => (
          <div key={cartao} className="cartao min-h-24">
            <Esqueleto linhas={2} />
          </div>
        ))}
      </div>
    )
  // Reached once both reads have finished without error, so the spread summary rests on complete
  // data.
  return <CartoesDoResumo {...resumo} aoIrPara={irParaAba} />
}
