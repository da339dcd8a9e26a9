/*
 * Picks the posts a clock serves: a list of the chosen ones with remove buttons, and a select that
 * adds one more. It keeps no state of its own; each change hands a new array to `aoMudar` and the
 * parent returns it as `valor`. The select's value is fixed at empty, so it goes back to its
 * placeholder after each pick. Posts of another client are allowed, but are labelled with that
 * client and counted in a warning.
 */
import { X } from 'lucide-react'
import { postoAtivo } from '@/cadastro/organizacao/situacaoDoPosto'
import { compararTexto } from '@/data/texto/basico'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Selecao } from '@/data/ui/formulario/Selecao'
import type { Posto } from '@/escalas/tipos'
import type { Lugares } from '../useLugares'

interface Props {
  /**
   * Order matters: the first id is labelled the main post when there are several. Additions go to
   * the end and leave it in place; removing the first promotes the second, so ["a", "b"] without
   * "a" makes "b" the first.
   */
  valor: readonly string[]
  aoMudar: (ids: string[]) => void
  /** O cliente do relógio. */
  clienteId: string | null | undefined
  lugares: Lugares
  rotulo?: string
}

/**
 * Number agreement is built in: 1 gives "Um posto é" and "nele", 3 gives "3 postos são" and
 * "neles". The caller shows it just for counts above zero.
 */
const avisoDeOutroCliente = (n: number): string =>
  `${n === 1 ? 'Um posto é' : `${n} postos são`} de outro cliente. A batida de quem trabalha ${n === 1 ? 'nele' : 'neles'} vai para o cliente do posto, e o arquivo da fiscalização (AFD) continua saindo separado por empresa. A Portaria 671 admite o mesmo relógio para empresas do mesmo grupo no mesmo local.`

export function EscolhaDosPostosDoRelogio({
  valor,
  aoMudar,
  clienteId,
  lugares: { postos, clientes, foiApagado },
  rotulo = 'Somar outro posto neste aparelho',
}: Props) {
  // Tells two gaps apart: a post with no client says so, while a client id missing from the map
  // falls back to a generic word.
  const clienteDe = (posto: Posto) =>
    posto.clienteId ? (clientes.get(posto.clienteId)?.nome ?? 'cliente') : 'sem cliente'
  // False for a post that was not found and for one without a client, since neither can be said to
  // belong to somebody else. When the clock itself has no client, any post that has one counts as
  // another's.
  const ehDeOutro = (posto: Posto | undefined): posto is Posto => !!posto?.clienteId && posto.clienteId !== clienteId
  // Inactive posts cannot be added, though one already chosen stays in the list above. Leaving out
  // the chosen ids is what prevents duplicates, which would also clash as React keys. Each text
  // carries the client name, so posts with the same name can be told apart.
  const opcoes = [...postos.values()]
    .filter(posto => postoAtivo(posto) && !valor.includes(posto.id))
    .map(posto => ({ id: posto.id, texto: `${posto.nome} — ${clienteDe(posto)}` }))
    .sort((a, b) => compararTexto(a.texto, b.texto))
  // Counts just the posts that can be looked up: with ["a", "x"] and "x" out of view, "x" adds
  // nothing even if it belongs to another client.
  const deOutros = valor.filter(id => ehDeOutro(postos.get(id))).length
  return (
    <div className="flex flex-col gap-2">
      {!valor.length && (
        <p className="text-sm text-slate-600">Nenhum posto preso: o aparelho atende todos os postos do cliente.</p>
      )}
      <ul className="flex flex-wrap gap-2 empty:hidden">
        {valor.map((id, i) => {
          // Undefined has two meanings here, a deleted post or one out of this person's view.
          // `foiApagado` separates them, for the label and for the right to remove.
          const posto = postos.get(id)
          // Um posto que a pessoa não vê não é dela para o tirar: quem lá trabalha deixaria de poder bater.
          const podeTirar = !!posto || foiApagado(id)
          return (
            <li
              key={id}
              className="flex items-center gap-1.5 rounded-md bg-slate-100 pl-2.5 text-sm not-has-[button]:py-2 not-has-[button]:pr-2.5"
            >
              <span>
                {posto?.nome ?? (foiApagado(id) ? 'posto apagado' : 'outro posto')}
                {ehDeOutro(posto) && ` · ${clienteDe(posto)}`}
              </span>
              {i === 0 && valor.length > 1 && <span className="text-xs font-semibold text-marca-700">principal</span>}
              {podeTirar && (
                <button
                  type="button"
                  title="Tirar este posto do aparelho"
                  aria-label={`Tirar ${posto?.nome ?? 'o posto'} do aparelho`}
                  onClick={() => aoMudar(valor.filter(outro => outro !== id))}
                  className="alvo-quadrado grid shrink-0 place-items-center rounded-md text-slate-600 hover:bg-slate-200"
                >
                  <X aria-hidden size={14} />
                </button>
              )}
            </li>
          )
        })}
      </ul>
      <Selecao
        aria-label={rotulo}
        value=""
        aoEscolher={novo => novo && aoMudar([...valor, novo])}
        vazio={`${rotulo}…`}
        opcoes={opcoes.map(({ id, texto }) => ({ id, nome: texto }))}
      />
      {deOutros > 0 && <Aviso>{avisoDeOutroCliente(deOutros)}</Aviso>}
    </div>
  )
}
