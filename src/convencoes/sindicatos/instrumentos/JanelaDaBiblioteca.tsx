/*
 * Shows a window for searching the library's conventions and copying one into the register. The
 * visible list is derived on each render from the state filter and the search text, then sorted by
 * name. A click sends the record to importarDaBiblioteca through gravar. The window is not closed
 * afterwards, so several records can be imported in a row.
 */
import { useState } from 'react'
import { diaBr } from '@/data/calendario/textos'
import { compararTexto } from '@/data/texto/basico'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { BotaoCancelar } from '@/data/ui/janelas/BotaoCancelar'
import { Janela } from '@/data/ui/janelas/Janela'
import { BuscaComSugestoes } from '@/data/ui/listas/BuscaComSugestoes'
import { textoCasa } from '@/data/ui/listas/busca'
import { ComApoio } from '@/data/ui/listas/ComApoio'
import { FiltrosDaLista } from '@/data/ui/listas/filtros'
import { opcoesDosValores } from '@/data/ui/listas/opcoes'
import { Botao } from '@/data/ui/pagina/Botao'
import { MensagemVazia } from '@/data/ui/pagina/Vazio'
import type { ConvencaoDaBiblioteca } from '../../tipos'
import { bibliotecaDasEmpresas, type Cadastros } from '../cadastros'
import { copiaDoRegistro, importarDaBiblioteca } from './importarDaBiblioteca'

/**
 * Serves as both the starting state and the value restored on clearing; an empty uf lets all
 * states through.
 */
const SEM_FILTROS = { busca: '', uf: '' }

/**
 * Names at most three cities: A, B, C and D under SP give "SP — A, B, C…", while exactly three get
 * no ellipsis. Without cities the dash is omitted as well, and a missing end date shows as "—".
 */
function ondeEQuando({ uf = '', municipios = [], vigenteDe, vigenteAte }: ConvencaoDaBiblioteca): string {
  const cidades = municipios.length ? ` — ${municipios.slice(0, 3).join(', ')}${municipios.length > 3 ? '…' : ''}` : ''
  return `${uf}${cidades} · ${diaBr(vigenteDe)} a ${diaBr(vigenteAte) || '—'}`
}

export function JanelaDaBiblioteca({ cadastros, aoFechar }: { cadastros: Cadastros; aoFechar: () => void }) {
  // Suggestions, state options and the total use this unfiltered list, so narrowing the results
  // does not take away the other choices.
  const convencoes = bibliotecaDasEmpresas(cadastros)
  const { gravar, gravando } = useGravacao()
  // Both filters share one state object, and the setter replaces it instead of merging, so a
  // handler has to pass the two values.
  const [{ busca, uf }, setFiltros] = useState(SEM_FILTROS)
  // A convention must satisfy both filters. The sort works in place, but on the new array made by
  // filter, so convencoes keeps its order.
  const mostradas = convencoes
    .filter(uma => (!uf || uma.uf === uf) && textoCasa(busca, uma.nome, uma.uf, uma.municipios?.join(' ')))
    .sort((a, b) => compararTexto(a.nome, b.nome))
  // The empty message depends on convencoes.length, separating a search without results from a
  // library with nothing to offer. While one import runs, gravando disables the buttons of all
  // rows. The button's label depends on whether copiaDoRegistro finds an existing copy among the
  // instruments.
  return (
    <Janela
      open
      aoFechar={aoFechar}
      title="Importar da biblioteca"
      size="lg"
      footer={<BotaoCancelar>Fechar</BotaoCancelar>}
    >
      <div className="flex flex-col gap-4">
        <p className="text-sm text-slate-600">
          As convenções conferidas pela Tarvo. Importar faz uma CÓPIA no seu cadastro, em rascunho — você confere, anexa
          às empresas e ativa. Nada muda sozinho depois.
        </p>
        <FiltrosDaLista
          busca={
            <BuscaComSugestoes
              valor={busca}
              aoMudar={busca => setFiltros({ busca, uf })}
              itens={convencoes.map(({ id, nome, uf }) => ({ id, nome, detalhe: uf }))}
              placeholder="Buscar na biblioteca…"
            />
          }
          filtros={[
            {
              rotulo: 'UF',
              valor: uf,
              opcoes: opcoesDosValores(convencoes, uma => uma.uf),
              // The parameter hides the outer uf: the new state is combined with the search text
              // of the current render.
              aoMudar: uf => setFiltros({ busca, uf }),
            },
          ]}
          mostrando={mostradas.length}
          total={convencoes.length}
          nomeDoItem={['convenção', 'convenções']}
          extraAtivo={busca !== ''}
          aoLimpar={() => setFiltros(SEM_FILTROS)}
        />
        {!mostradas.length && (
          <MensagemVazia
            message={
              convencoes.length
                ? 'Nenhuma convenção encontrada na biblioteca.'
                : 'A biblioteca ainda não tem convenções. Cadastre a sua em "Nova convenção".'
            }
          />
        )}
        <ul className="divide-y divide-slate-100">
          {mostradas.map(registro => (
            <li key={registro.id} className="flex items-center justify-between gap-3 py-2.5 text-sm">
              <div className="min-w-0 font-medium">
                <ComApoio apoio={[ondeEQuando(registro)]}>{registro.nome}</ComApoio>
              </div>
              <Botao
                variante="secundario"
                disabled={gravando}
                onClick={() => gravar(() => importarDaBiblioteca(registro, cadastros.regua), 'importar')}
              >
                {copiaDoRegistro(registro, cadastros.regua.instrumentos) ? 'Importar versão' : 'Importar'}
              </Botao>
            </li>
          ))}
        </ul>
      </div>
    </Janela>
  )
}
