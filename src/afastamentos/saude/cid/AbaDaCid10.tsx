/*
 * Shows the CID-10 tab: how big the table is, a search field and the matching codes. The table
 * comes from `useTabelaCid10`, and until it arrives the field stays disabled and the heading says
 * whether it is loading or unavailable. Typed text passes through a deferred copy into
 * `buscarNaCid10`, whose results are listed only when that copy holds more than spaces.
 */
import { useDeferredValue, useMemo, useState } from 'react'
import { comInicialMaiuscula } from '@/data/texto/basico'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Painel } from '@/data/ui/pagina/Pagina'
import { MensagemVazia } from '@/data/ui/pagina/Vazio'
import { buscarNaCid10 } from './cid10'
import { SEM_A_CID10, useTabelaCid10 } from './useTabelaCid10'

/**
 * Passed as the search limit, so this list may run longer than the default of 30 in
 * `buscarNaCid10`.
 */
const RESULTADOS = 60
/**
 * Opens with a space because it is glued on right after the full stop that closes the error
 * sentence.
 */
const O_QUE_FAZER = ' Peça a quem cuida dele que a carregue; até lá, o CID dos atestados é aceito sem conferência.'

export function AbaDaCid10() {
  const { tabela, erro, tentarDeNovo } = useTabelaCid10()
  const [digitado, setDigitado] = useState('')
  // Each search may scan the whole table, so the list is allowed to lag behind the keys while the
  // field itself stays immediate.
  const busca = useDeferredValue(digitado)
  const achados = useMemo(() => (tabela ? buscarNaCid10(tabela, busca, RESULTADOS) : []), [tabela, busca])
  // Only read while there is no table; a failure wins over the loading text.
  const semTabela = erro ? 'indisponível' : 'carregando…'

  return (
    <>
      <p className="text-sm text-slate-600">
        A tabela oficial do Ministério da Saúde (DATASUS, CID-10):{' '}
        {tabela
          ? `${tabela.codigos.length.toLocaleString('pt-BR')} códigos em ${tabela.capitulos.length} capítulos`
          : semTabela}
        . Busque pelo código ("M54.5") ou pela palavra ("lombar", "gripe").
      </p>
      {erro && (
        <ErroComTentar
          mensagem={`${comInicialMaiuscula(erro)}.${erro === SEM_A_CID10 ? O_QUE_FAZER : ''}`}
          aoTentar={tentarDeNovo}
        />
      )}
      <CampoTexto
        type="search"
        aria-label="Buscar na CID-10"
        placeholder="Código ou palavra…"
        className="sm:max-w-md"
        disabled={!tabela}
        value={digitado}
        aoMudar={setDigitado}
      />
      {tabela && busca.trim() && (
        <Painel>
          {!achados.length && <MensagemVazia message="Nada encontrado com essa busca." />}
          <ul className="divide-y divide-slate-100">
            {achados.map(({ codigo, descricao, capitulo }) => (
              <li key={codigo} className="flex gap-3 px-4 py-2 text-sm">
                <span className="w-12 shrink-0 font-semibold text-slate-900 tabular-nums">{codigo}</span>
                <span className="min-w-0 text-slate-900">
                  {descricao}
                  {capitulo && <span className="block text-xs text-slate-600">{capitulo}</span>}
                </span>
              </li>
            ))}
          </ul>
        </Painel>
      )}
    </>
  )
}
