/*
 * Shows the profiles as a list of buttons, with a search box, a switch for archived ones and the
 * entry to the adjustment window. The profiles, the choice and the search text live in edicao,
 * shared with the rest of the editor; just the two open or closed switches are local. Profiles
 * pass through the archived filter, then the search, then a sort that leaves archived ones last.
 * The totals below come from the full list, so a search does not change them.
 */
import { useState } from 'react'
import { juntarClasses, pluralizar } from '@/data/texto/basico'
import { Selo } from '@/data/ui/avisos/Selo'
import { buscarEOrdenar } from '@/data/ui/listas/busca'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import { Botao } from '@/data/ui/pagina/Botao'
import { MensagemVazia } from '@/data/ui/pagina/Vazio'
import type { PerfilBeneficio } from '../../tipos'
import { nomeDoPerfil, perfilArquivado, perfisAtivos } from '../perfis'
import type { UsoDoPerfil } from '../remocao'
import { resumoDosValores } from '../valoresDoPerfil'
import { JanelaDoReajuste } from './JanelaDoReajuste'
import type { PerfisEmEdicao } from './usePerfisEmEdicao'

/**
 * The box appears above this number: 5 profiles show no search, 6 do.
 */
const CABEM_SEM_BUSCA = 5

interface Props {
  edicao: PerfisEmEdicao
  /**
   * Null while there is no count to show; the item then leaves the number of records out rather
   * than showing zero.
   */
  uso: Record<string, UsoDoPerfil> | null
}

/**
 * One button of the list. A profile missing from salvos gets the "novo" mark in place of its
 * record count, and one without functions says so in amber.
 */
function ItemDoPerfil({ perfil, edicao: { escolhido, escolher, salvos }, uso }: Props & { perfil: PerfilBeneficio }) {
  // Compares by identity, so escolhido has to be the very object held in perfis; a copy with the
  // same id would not be highlighted.
  const atual = perfil === escolhido
  const arquivado = perfilArquivado(perfil)
  return (
    <button
      type="button"
      aria-current={atual}
      onClick={() => escolher(perfil.id)}
      className={juntarClasses(
        'w-full rounded-lg border px-3 py-2 text-left text-xs text-slate-600',
        atual ? 'border-marca-600 bg-marca-50' : 'border-slate-200 hover:bg-slate-50',
      )}
    >
      <span className="flex items-center gap-2">
        <span className={juntarClasses('min-w-0 flex-1 truncate text-sm font-medium', !arquivado && 'text-slate-900')}>
          {nomeDoPerfil(perfil)}
        </span>
        {arquivado && <Selo semPonto>arquivado</Selo>}
        {salvos.has(perfil.id) ? (
          <span title="Fichas com este perfil" className="shrink-0 tabular-nums">
            {uso && pluralizar(uso[perfil.id]?.hoje, 'ficha', 'fichas')}
          </span>
        ) : (
          <Selo tom="info" semPonto>
            novo
          </Selo>
        )}
      </span>
      <span className={juntarClasses('block truncate', !perfil.cargos?.length && 'text-amber-800')}>
        {perfil.cargos?.join(', ') || 'sem função'}
      </span>
      <span className="block tabular-nums">{resumoDosValores(perfil)}</span>
    </button>
  )
}

export function ListaDePerfis({ edicao, uso }: Props) {
  const { perfis, salvos, escolhido, trocar, setBusca } = edicao
  const [comArquivados, setComArquivados] = useState(false)
  const [reajustando, setReajustando] = useState(false)
  const temBusca = perfis.length > CABEM_SEM_BUSCA
  // Ignores leftover text when the list shrinks to 5 or fewer: the box is gone by then, and a
  // filter with no visible way to clear it would hide profiles.
  const busca = temBusca ? edicao.busca : ''
  const ativos = perfisAtivos(perfis).length
  // Whatever perfisAtivos leaves out counts as archived, so the two totals add up to
  // perfis.length.
  const arquivados = perfis.length - ativos
  // The chosen profile passes the filter even when archived, so archiving the open one does not
  // make it vanish at once, though the search still applies to it. Functions count as search text,
  // and without a search the original order stays. The final sort compares 0 with 1 and is stable:
  // active A, archived B, active C becomes A, C, B.
  const achados = buscarEOrdenar(
    perfis.filter(perfil => comArquivados || perfil === escolhido || !perfilArquivado(perfil)),
    busca,
    nomeDoPerfil,
    { extraDe: ({ cargos }) => cargos?.join(' '), manterOrdemSemBusca: true },
  ).toSorted((a, b) => Number(perfilArquivado(a)) - Number(perfilArquivado(b)))
  return (
    <div className="flex min-w-0 flex-col gap-2">
      {temBusca && <CaixaDeBusca placeholder="Buscar perfil ou função" valor={busca} aoMudar={setBusca} />}
      {!achados.length && <MensagemVazia message={`Nenhum perfil com “${busca}”.`} aoLimpar={() => setBusca('')} />}
      <ul aria-label="Perfis" className="flex flex-col gap-2">
        {achados.map(perfil => (
          <li key={perfil.id}>
            <ItemDoPerfil perfil={perfil} edicao={edicao} uso={uso} />
          </li>
        ))}
      </ul>
      <p className="text-xs text-slate-600">
        {pluralizar(ativos, 'perfil', 'perfis')}
        {arquivados > 0 && ` · ${pluralizar(arquivados, 'arquivado', 'arquivados')}`}
      </p>
      <div className="flex flex-wrap gap-2">
        {arquivados > 0 && (
          <Botao variante="escritorio" onClick={() => setComArquivados(!comArquivados)}>
            {comArquivados ? 'esconder arquivados' : 'ver arquivados'}
          </Botao>
        )}
        <Botao variante="escritorio" onClick={() => setReajustando(true)}>
          Reajustar…
        </Botao>
      </div>
      {reajustando && (
        <JanelaDoReajuste
          perfis={perfis}
          salvos={salvos}
          trocar={trocar}
          escolhidoId={escolhido?.id}
          aoFechar={() => setReajustando(false)}
        />
      )}
    </div>
  )
}
