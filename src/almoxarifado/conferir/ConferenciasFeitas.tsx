/*
 * Lists the audits opened within a chosen period, newest first, each with its outcome and one
 * action. The period feeds a live query on abertaEm, and the summary sentence is recomputed from
 * each stored session instead of being read from it. Printing and resuming are left to the parent
 * through the two callbacks.
 */
import { onde } from '@nuvem/cliente/banco'
import { limitesDoPeriodo } from '@/data/calendario/fuso'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { PeriodoRapido, usePeriodoRapido } from '@/data/ui/listas/PeriodoRapido'
import { periodoValido } from '@/data/ui/listas/periodo'
import { Botao } from '@/data/ui/pagina/Botao'
import { Cartao, CartaoTitulo } from '@/data/ui/pagina/Cartao'
import { useAuth } from '@/sessao/contexto'
import { dataHoraDoAlmox } from '../itens/textosDoItem'
import type { AuditoriaDePosto } from '../tipos'
import { resultadoDaAuditoria, textoDoResultadoDaAuditoria } from './auditoria'
import { TextoMiudo } from './pecas'
import { continuaAuditoria } from './quemConfere'

interface Props {
  aoImprimir: (auditoria: AuditoriaDePosto) => void
  aoContinuar: (auditoria: AuditoriaDePosto) => void
}

const DIAS_DE_SEMPRE = 7

export function ConferenciasFeitas({ aoImprimir, aoContinuar }: Props) {
  const { ator } = useAuth()
  const [periodo, setPeriodo] = usePeriodoRapido(DIAS_DE_SEMPRE)
  const valido = periodoValido(periodo)
  // An invalid period gives empty limits and, just below, semColecao in place of the collection
  // name. The hook must still be called on every render, so the query is switched off through its
  // argument.
  const { de, ate } = valido ? limitesDoPeriodo(periodo) : { de: '', ate: '' }
  const lidas = useCollection(
    valido ? 'patrimonio_auditorias' : semColecao,
    onde('abertaEm', '>=', de),
    onde('abertaEm', '<=', ate),
  )
  const { carregando, erro } = estadoDasLeituras(lidas)
  // The spread copies the data first, because sort would reorder the array owned by the reading
  // hook.
  const auditorias = [...lidas.data].sort((a, b) => (a.abertaEm < b.abertaEm ? 1 : -1))

  // A closed audit can be printed by whoever sees the list. An open one offers to continue only
  // when continuaAuditoria accepts the actor; others see a plain "Em andamento".
  const acao = (auditoria: AuditoriaDePosto) => {
    const { fechadaEm } = auditoria
    if (!fechadaEm && !(ator && continuaAuditoria(ator, auditoria)))
      return <span className="text-sm text-slate-600">Em andamento</span>
    return (
      <Botao
        variante="secundario"
        className="max-sm:min-h-11"
        onClick={() => (fechadaEm ? aoImprimir : aoContinuar)(auditoria)}
      >
        {fechadaEm ? 'Imprimir o resultado' : 'Continuar'}
      </Botao>
    )
  }

  return (
    <Cartao className="flex flex-col gap-3">
      <CartaoTitulo>Conferências feitas</CartaoTitulo>
      <PeriodoRapido valor={periodo} aoMudar={setPeriodo} />
      {erro ? (
        <ErroComTentar mensagem={erro} />
      ) : carregando ? (
        <TextoMiudo texto="Carregando…" />
      ) : (
        !auditorias.length && <TextoMiudo texto="Nenhuma neste período." />
      )}
      <ul className="divide-y divide-slate-100">
        {auditorias.map(auditoria => {
          const { id, postoNome, abertaEm, fechadaPorNome, abertaPorNome, fechadaEm } = auditoria
          // Uses || so that an empty name also falls through: novaAuditoria stores '' when the
          // opener has no name.
          const quem = fechadaPorNome || abertaPorNome || 'sem nome'
          // The second argument picks the wording: two unread items give "faltam 2" while open and
          // "2 não foram encontrados" once closed.
          const resultado = textoDoResultadoDaAuditoria(resultadoDaAuditoria(auditoria), !fechadaEm)
          return (
            <li key={id} className="flex flex-wrap items-center gap-3 py-2.5">
              <div className="min-w-0 flex-1 basis-60">
                <p className="text-sm font-medium text-slate-900">{postoNome}</p>
                <p className="text-xs text-slate-600">
                  {dataHoraDoAlmox(abertaEm)} · {quem} · {resultado}
                </p>
              </div>
              {acao(auditoria)}
            </li>
          )
        })}
      </ul>
    </Cartao>
  )
}
