/*
 * Shows two lists from the Central, the accesses and the history of changes, newest first. Both
 * are read through the same hook, which limits the query and hands it to a live list, and both use
 * the same block for error, limit notice and waiting. The two reads are independent, so a failure
 * in one leaves the other on screen.
 */
import { limitar, ordenarPor } from '@nuvem/cliente/banco'
import { dataHoraBr } from '@/data/calendario/textos'
import { consultaDaPessoa } from '@/data/leituras/portao'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { CabecalhoDoCartao, Cartao } from '@/data/ui/pagina/Cartao'
import { MensagemVazia } from '@/data/ui/pagina/Vazio'
import { useAuth } from '@/sessao/contexto'
import { ambiente } from '../ativar/textos'
import { Lendo } from '../Girando'
import {
  ACESSOS,
  ACOES_DA_TRILHA,
  ORIGENS_DA_TRILHA,
  type RegistroDeAcesso,
  TRILHA,
  type TrilhaDaCentral,
} from '../tipos'
import { type ListaAoVivo, useListaAoVivo } from './useListaAoVivo'

/**
 * Works as both the query limit and the test for the notice: 199 records show no notice, 200 show
 * it, even if there happen to be exactly 200.
 */
const MAIS_RECENTES = 200

/**
 * The keys are the values of a record's tipo, used directly for the lookup in the column below.
 */
const TIPOS = { sessao: 'Digitou o código', entrada: 'Entrou neste cliente', negado: 'Tela recusada' }

/**
 * The kind and the screen are joined only when both exist: 'negado' with a route gives 'Tela
 * recusada: ' followed by the route, and without one just 'Tela recusada', with no loose colon.
 */
const COLUNAS: Coluna<RegistroDeAcesso>[] = [
  { key: 'em', header: 'Quando', render: ({ em }) => dataHoraBr(em) },
  { key: 'nome', header: 'Quem', render: ({ nome }) => nome },
  { key: 'tipo', header: 'O quê', render: ({ tipo, rota }) => [TIPOS[tipo], rota].filter(Boolean).join(': ') },
  { key: 'origem', header: 'Endereço de rede', render: ({ origem }) => origem },
]

function useMaisRecentes<T extends { id: string }>(colecao: string, oQueSeLia: string): ListaAoVivo<T> {
  const { ator, orgId } = useAuth()
  // The query is wrapped in a function, so the ator is not used until the live list asks for the
  // query. The exclamation mark only satisfies the compiler; it does not check that there is a
  // signed-in person.
  const montar = () => consultaDaPessoa(ator!, colecao, ordenarPor('em', 'desc'), limitar(MAIS_RECENTES))
  return useListaAoVivo<T>(montar, oQueSeLia, orgId)
}

/**
 * An error does not hide data already received: the two can appear together, with the retry above
 * the list. The waiting text is shown only while there is neither.
 */
const Andamento = ({ lista, lendo }: { lista: ListaAoVivo<unknown>; lendo: string }) => (
  <>
    {lista.erro && <ErroComTentar mensagem={lista.erro} aoTentar={lista.tentarDeNovo} className="mb-3" />}
    {lista.dados?.length === MAIS_RECENTES && (
      <p className="mb-2 text-xs text-slate-600">{ambiente.janela(MAIS_RECENTES)}</p>
    )}
    {!lista.dados && !lista.erro && <Lendo texto={lendo} />}
  </>
)

/**
 * The history falls back when a record is incomplete: an action without a label shows its raw
 * code, and an entry without a person's name shows the label of its origin. A summary made only of
 * spaces is left out. The empty message waits for a list that was read and has no items, so it
 * does not appear during the read or next to an error.
 */
export function RegistroDeAcessos() {
  const acessos = useMaisRecentes<RegistroDeAcesso>(ACESSOS, 'ler os acessos')
  const trilha = useMaisRecentes<TrilhaDaCentral>(TRILHA, 'ler o histórico')
  return (
    <>
      <Cartao>
        <CabecalhoDoCartao apoio={ambiente.acessosAjuda}>{ambiente.acessos}</CabecalhoDoCartao>
        <Andamento lista={acessos} lendo="Lendo os acessos…" />
        {acessos.dados && (
          <DataTable
            columns={COLUNAS}
            data={acessos.dados}
            getRowId={({ id }) => id}
            pageSize={15}
            emptyMessage={ambiente.semAcessos}
          />
        )}
      </Cartao>
      <Cartao>
        <CabecalhoDoCartao>{ambiente.historico}</CabecalhoDoCartao>
        <Andamento lista={trilha} lendo="Lendo o histórico…" />
        {trilha.dados?.length === 0 && !trilha.erro && <MensagemVazia message={ambiente.semHistorico} />}
        <ul className="divide-y divide-slate-100 text-sm">
          {trilha.dados?.map(({ id, em, acao, alvo, quemNome, origem, resumo }) => (
            <li key={id} className="flex flex-wrap gap-x-3 py-2">
              <span className="text-slate-600 tabular-nums">{dataHoraBr(em)}</span>
              <span className="min-w-0 font-medium wrap-anywhere text-slate-900">
                {ACOES_DA_TRILHA[acao] ?? acao}
                {alvo && ` — ${alvo}`}
              </span>
              <span className="text-slate-600 sm:ml-auto">{quemNome || ORIGENS_DA_TRILHA[origem]}</span>
              {resumo?.trim() && <span className="w-full wrap-anywhere text-slate-600">{resumo}</span>}
            </li>
          ))}
        </ul>
      </Cartao>
    </>
  )
}
