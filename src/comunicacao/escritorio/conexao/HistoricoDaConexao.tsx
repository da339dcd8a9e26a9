/*
 * Shows the connection's log for a chosen period. The data narrows in stages: the query cuts by
 * date and limit, then the period is applied again in memory, then the chosen filters, then the
 * search. Filter options and the total come from the period stage, not from the filtered one, so
 * picking a value does not make the alternatives vanish. Only the rows that survive all stages are
 * drawn.
 */
import { limitar, onde, ordenarPor } from '@nuvem/cliente/banco'
import { dentroDoPeriodo, limitesDoPeriodo } from '@/data/calendario/fuso'
import { dataHoraBr } from '@/data/calendario/textos'
import { useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { corDoTexto } from '@/data/ui/avisos/Selo'
import { BuscaComSugestoes } from '@/data/ui/listas/BuscaComSugestoes'
import { buscarEOrdenar } from '@/data/ui/listas/busca'
import { FiltrosDaLista } from '@/data/ui/listas/filtros'
import { filtrarPorValores, opcoesDistintas, opcoesDosValores } from '@/data/ui/listas/opcoes'
import { PeriodoRapido, usePeriodoRapido } from '@/data/ui/listas/PeriodoRapido'
import { periodoValido } from '@/data/ui/listas/periodo'
import { useFiltrosDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { CabecalhoDoCartao } from '@/data/ui/pagina/Cartao'
import { SecaoDaPagina } from '@/data/ui/pagina/Pagina'
import { MensagemVazia } from '@/data/ui/pagina/Vazio'
import type { RegistroDaConexao } from '../tipos'
import { colecoesDoConector } from '../waQrMotor/conector'
import { rotuloDaAcao, rotuloDoResultado } from './rotulos'

/**
 * Applied by the query, before the filters and the search, which therefore look only at the 200
 * most recent records of the period. An older match appears only after the period is shortened or
 * moved.
 */
const limiteDoHistoricoDaConexao = 200
/**
 * Both the starting point and what the clear button restores; the period is separate state and is
 * not reset by it.
 */
const SEM_FILTROS = { busca: '', acao: '', pessoa: '', resultado: '' }

/**
 * The same function names the row, fills the person options, compares the filter and feeds the
 * search. They must share it, or the records shown as 'Sem nome' could not be found by that
 * option.
 */
const nomeDe = ({ quemNome }: RegistroDaConexao) => quemNome?.trim() || 'Sem nome'
/**
 * Uses the label on screen instead of the raw action code, so the search matches the words a
 * person reads in the row.
 */
const textoDoRegistro = ({ acao, detalhe }: RegistroDaConexao) => [rotuloDaAcao(acao), detalhe].join(' ')

function Linha({ registro }: { registro: RegistroDaConexao }) {
  const { em, acao, resultado, detalhe, motivo } = registro
  const { rotulo, tom } = rotuloDoResultado(resultado)
  // The second line exists only if there is a detail or a reason, and filter(Boolean) keeps the
  // separator from appearing when just one of them is present.
  return (
    <li className="flex flex-wrap items-baseline gap-x-4 gap-y-0.5 py-2 text-sm">
      <span className="w-28 shrink-0 text-xs text-slate-600 tabular-nums">{dataHoraBr(em)}</span>
      <span className="min-w-0 flex-1 basis-52">
        <span className="font-medium text-slate-900">{nomeDe(registro)}</span> · {rotuloDaAcao(acao)}
        {(detalhe || motivo) && (
          <span className="block text-xs break-words text-slate-600">
            {[detalhe, motivo].filter(Boolean).join(' · ')}
          </span>
        )}
      </span>
      <span className={`text-xs font-medium ${corDoTexto[tom]}`}>{rotulo}</span>
    </li>
  )
}

export function HistoricoDaConexao() {
  const [periodo, setPeriodo] = usePeriodoRapido()
  const [filtros, mudar] = useFiltrosDaTela(SEM_FILTROS, 'historico')
  const { de, ate } = limitesDoPeriodo(periodo)
  // An invalid period switches the source to semColecao instead of skipping the call, because a
  // hook cannot be called conditionally. Descending order matters together with the limit: it
  // makes the cut drop the oldest records.
  const { data, carregando, erro } = useCollection(
    periodoValido(periodo) ? colecoesDoConector.log : semColecao,
    onde('em', '>=', de),
    onde('em', '<=', ate),
    ordenarPor('em', 'desc'),
    limitar(limiteDoHistoricoDaConexao),
  )
  // Common base for the options, the total and the list, so all three speak of the same records.
  const doPeriodo = data.filter(({ em }) => dentroDoPeriodo(em, periodo))
  // The person is compared by displayed name, so two people with the same name fall under one
  // option.
  const filtrados = filtrarPorValores(doPeriodo, [
    { valor: filtros.acao, de: ({ acao }) => acao },
    { valor: filtros.pessoa, de: nomeDe },
    { valor: filtros.resultado, de: ({ resultado }) => resultado },
  ])
  // With no search text the newest-first order of the query is kept; with text, the order is left
  // to how well each record matches the name or the extra text.
  const vistos = buscarEOrdenar(filtrados, filtros.busca, nomeDe, {
    extraDe: textoDoRegistro,
    manterOrdemSemBusca: true,
  })
  // Feeds both the search suggestions and the person filter, so a suggested name is also one that
  // can be picked there.
  const pessoas = opcoesDosValores(doPeriodo, nomeDe)
  // An error replaces the list, while the filters stay usable. The note about the limit tests
  // data, not vistos, so it still shows when filters leave few rows.
  return (
    <SecaoDaPagina>
      <CabecalhoDoCartao apoio="Quem fez o quê, e quando. Tentativa recusada também aparece. Ninguém edita nem apaga estas linhas.">
        Histórico da conexão
      </CabecalhoDoCartao>
      <div className="flex flex-col gap-3">
        <FiltrosDaLista
          periodo={<PeriodoRapido valor={periodo} aoMudar={setPeriodo} />}
          busca={
            <BuscaComSugestoes
              valor={filtros.busca}
              aoMudar={busca => mudar({ busca })}
              itens={pessoas}
              placeholder="Buscar por pessoa…"
              rotulo="Buscar no histórico"
            />
          }
          filtros={[
            {
              rotulo: 'Ação',
              todos: 'Todas',
              valor: filtros.acao,
              // The value kept is the raw action code, which is what the filter compares;
              // rotuloDaAcao supplies only the text of the option.
              aoMudar: (acao: string) => mudar({ acao }),
              opcoes: opcoesDistintas(
                doPeriodo,
                ({ acao }) => acao,
                acao => rotuloDaAcao(acao),
              ),
            },
            {
              rotulo: 'Pessoa',
              todos: 'Todas',
              valor: filtros.pessoa,
              opcoes: pessoas,
              aoMudar: pessoa => mudar({ pessoa }),
            },
            {
              rotulo: 'Resultado',
              valor: filtros.resultado,
              // As with the action, the raw result is stored, and only the rotulo half of
              // rotuloDoResultado is used; its tom serves the row's colour.
              aoMudar: resultado => mudar({ resultado }),
              opcoes: opcoesDistintas(
                doPeriodo,
                ({ resultado }) => resultado,
                resultado => rotuloDoResultado(resultado).rotulo,
              ),
            },
          ]}
          mostrando={vistos.length}
          total={doPeriodo.length}
          nomeDoItem={['registro', 'registros']}
          aoLimpar={() => mudar(SEM_FILTROS)}
        />
        {erro ? (
          <Aviso gravidade="impede">Não consegui ler o histórico. Tente de novo em instantes.</Aviso>
        ) : vistos.length ? (
          <ul className="divide-y divide-slate-200">
            {vistos.map(registro => (
              <Linha key={registro.id} registro={registro} />
            ))}
          </ul>
        ) : (
          <MensagemVazia message={carregando ? 'Lendo o histórico…' : 'Nenhum registro neste período.'} />
        )}
        {data.length >= limiteDoHistoricoDaConexao && (
          <p className="text-xs text-slate-600">
            Mostrando os {limiteDoHistoricoDaConexao} mais recentes do período. Encurte o período para ver os
            anteriores.
          </p>
        )}
      </div>
    </SecaoDaPagina>
  )
}
