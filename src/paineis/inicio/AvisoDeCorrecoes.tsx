/*
 * Tells the user that the tax and payroll calculations were corrected, and opens a dialog listing
 * each correction. The notice passes through two gates: first the list, role, day and seen state,
 * then whether something had already been calculated around the correction date. Dismissing it
 * writes a mark to localStorage and also sets component state, and either one is enough to hide
 * it. The storage key comes from the environment and the user's uid, so the mark belongs to that
 * pair in that browser.
 */
import { Scale } from 'lucide-react'
import { useState } from 'react'
import { Link } from 'react-router'
import type { Dia } from '@/data/calendario/dias'
import { hoje as hojeNoNegocio } from '@/data/calendario/fuso'
import { useAmbiente } from '@/data/leituras/ganchos'
import { Janela } from '@/data/ui/janelas/Janela'
import { Botao } from '@/data/ui/pagina/Botao'
import { useAuth } from '@/sessao/contexto'
import {
  CORRIGIDO_EM,
  type Correcao,
  chaveDoAvisoDeCorrecoes,
  correcoes,
  deveMostrarAvisoDeCorrecoes,
} from './correcoes'
import { useJaSeCalculou } from './useJaSeCalculou'

const VISTO = '1'

/**
 * Reading localStorage can throw when the browser blocks storage. That counts as not seen, so the
 * notice shows again instead of disappearing unread.
 */
function lerVisto(chave: string): boolean {
  try {
    return localStorage.getItem(chave) === VISTO
  } catch {
    return false
  }
}

function guardarVisto(chave: string): void {
  try {
    localStorage.setItem(chave, VISTO)
  } catch {
    // Sem onde guardar, o aviso volta na próxima visita.
  }
}

/**
 * Field and label pairs, in the order the dialog shows them. The satisfies clause rejects a field
 * that Correcao lacks, while as const keeps the literal names that type correcao[campo].
 */
const PARES = [
  ['antes', 'Antes'],
  ['depois', 'Agora'],
  ['desde', 'A partir de'],
  ['fonte', 'Lei'],
] as const satisfies readonly (readonly [keyof Correcao, string])[]

/**
 * The "contents" class takes the wrapper div out of the layout, so each dt and dd lands directly
 * in the two-column grid. Items are keyed by informacao, which therefore has to differ between
 * corrections.
 */
const OQueMudou = () => (
  <div className="flex flex-col gap-3 text-sm text-slate-700">
    <p>
      Cada linha diz o que era, o que passa a ser, desde quando e qual lei manda. Onde está escrito{' '}
      <i>mês fechado: só divergência listada</i>, o sistema NÃO refaz a folha nem a nota daquele mês — o número novo só
      aparece se alguém reprocessar (rescisão com média, revisão).
    </p>
    <p>
      Para conferir: a ficha da empresa (Administração → Empresas: anexo do Simples, CNAE e FAP), os Parâmetros
      comerciais das propostas, e — a partir de 01/12/2026 — o aviso da virada no{' '}
      <Link to="/app/faturamento-painel" className="font-medium text-marca-700 hover:underline">
        Painel do Faturamento
      </Link>
      .
    </p>
    <ol className="divide-y divide-slate-200 border-t border-slate-200">
      {correcoes.map((correcao, i) => (
        <li key={correcao.informacao} className="py-3">
          <p className="font-medium text-slate-900">
            {i + 1}. {correcao.informacao}
          </p>
          <dl className="mt-1 grid gap-x-3 gap-y-1 sm:grid-cols-[6rem_1fr]">
            {PARES.map(([campo, rotulo]) => (
              <div key={campo} className="contents">
                <dt className="text-slate-600">{rotulo}</dt>
                <dd>{correcao[campo]}</dd>
              </div>
            ))}
          </dl>
        </li>
      ))}
    </ol>
  </div>
)

export function AvisoDeCorrecoes({ hoje = hojeNoNegocio() }: { hoje?: Dia }) {
  const { role, profile } = useAuth()
  const chave = chaveDoAvisoDeCorrecoes(useAmbiente(), profile?.uid)
  // Holds the dismissed key instead of a boolean: if the user or environment changes under a
  // mounted notice, the new key no longer matches and the earlier dismissal does not carry over.
  const [entendido, setEntendido] = useState('')
  const [aberta, setAberta] = useState(false)
  // The state is tested first, so the notice stays hidden for this visit even when the write to
  // storage failed.
  const jaVisto = entendido === chave || lerVisto(chave)
  const deveMostrar = correcoes.length > 0 && deveMostrarAvisoDeCorrecoes({ role, hoje, jaVisto })
  // Called before the early return because hooks must run in the same order on every render;
  // deveMostrar goes in as an argument instead of guarding the call.
  const jaSeCalculou = useJaSeCalculou(deveMostrar, CORRIGIDO_EM)
  if (!deveMostrar || !jaSeCalculou) return null

  // Serves both the button on the notice and the one in the dialog, hence it closes the dialog
  // too.
  function entendi() {
    guardarVisto(chave)
    setAberta(false)
    setEntendido(chave)
  }

  return (
    <section
      aria-label="Correções nos cálculos"
      className="flex flex-wrap items-end justify-between gap-3 rounded-lg border border-sky-200 bg-sky-50 px-4 py-3 text-sm text-sky-950"
    >
      <div className="min-w-0 max-w-4xl flex-1 basis-80">
        <h3 className="flex items-center gap-2 font-semibold">
          <Scale aria-hidden size={16} className="shrink-0" /> Correções nos cálculos fiscais e da folha
        </h3>
        <p className="mt-1 max-sm:line-clamp-3">
          O sistema mudou {correcoes.length} pontos dos cálculos: onde o imposto, o encargo ou a retenção saía diferente
          da lei, e o que muda na virada do ano com a reforma tributária (a retenção de PIS/COFINS/CSLL passa a ser só a
          da CSLL). Vale para todas as empresas deste ambiente. <b>O que alguém digitou continua mandando</b>, e{' '}
          <b>nota emitida e mês fechado não mudam</b>.
        </p>
      </div>
      <div className="flex flex-wrap gap-2">
        <Botao variante="secundario" onClick={() => setAberta(true)}>
          Ver o que mudou
        </Botao>
        <Botao variante="secundario" onClick={entendi}>
          Entendi
        </Botao>
      </div>
      <Janela
        open={aberta}
        aoFechar={() => setAberta(false)}
        title="O que mudou nos cálculos"
        size="lg"
        footer={
          <>
            <Botao variante="secundario" onClick={() => setAberta(false)}>
              Fechar
            </Botao>
            <Botao onClick={entendi}>Entendi</Botao>
          </>
        }
      >
        <OQueMudou />
      </Janela>
    </section>
  )
}
