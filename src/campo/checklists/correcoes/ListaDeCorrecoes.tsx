/*
 * Lists corrections with summary figures, filters and a search box, and opens the chosen one in
 * its window. Two live reads, the open ones and the recent ones, are merged into a single list
 * without repeats and sorted by urgency. The figures and filter choices come from that whole list,
 * while the cards show what passes the filters. The selection is kept as an id and looked up again
 * on each render, so the window follows changes in the data.
 */
import { onde } from '@nuvem/cliente/banco'
import { useMemo, useState } from 'react'
import { somarDias } from '@/data/calendario/dias'
import { useHoje } from '@/data/calendario/useHoje'
import { juntarLeituras } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Indicadores } from '@/data/ui/graficos/Indicadores'
import { AntesDaLista } from '@/data/ui/listas/AntesDaLista'
import { textoCasa } from '@/data/ui/listas/busca'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import { FiltrosDaLista } from '@/data/ui/listas/filtros'
import { ListaLonga } from '@/data/ui/listas/ListaLonga'
import { filtrarPorValores, opcoesDosValores } from '@/data/ui/listas/opcoes'
import { useFiltrosDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { mensagemDeErro } from '@/sessao/erros/frases'
import {
  type AcaoDoChecklist,
  indicadoresDasAcoes,
  lerAcao,
  localDaAcao,
  ROTULOS_DA_ACAO,
  type SituacaoDaAcao,
  situacaoDaAcao,
} from '../acoes'
import { CartaoDaAcao } from './CartaoDaAcao'
import { JanelaDaAcao } from './JanelaDaAcao'
import { porPrazo } from './ParaResolver'

/**
 * Counted on the day of the problem, not on the day it was closed: a correction for a problem
 * found 100 days ago leaves the list as soon as it is resolved.
 */
const DIAS_DAS_ENCERRADAS = 90
/**
 * Serves twice: as the sort rank, late ones first, and as the order of the choices in the
 * situation filter, which is why that filter turns sorting off.
 */
const ORDEM: readonly SituacaoDaAcao[] = ['atrasada', 'aberta', 'resolvida', 'cancelada']
const SEM_RESPONSAVEL = 'Sem responsável'
const PADRAO = { busca: '', situacao: '', local: '', responsavel: '' }

/** As correções que esperam, de qualquer dia, e as encerradas dos últimos meses. */
function useCorrecoes() {
  const dia = useHoje()
  const abertas = useCollection('checklists_acoes', onde('status', '==', 'aberta'))
  // Has no status condition, so it also brings open corrections from the period, and those appear
  // in both reads.
  const recentes = useCollection('checklists_acoes', onde('data', '>=', somarDias(dia, -DIAS_DAS_ENCERRADAS)))
  const acoes = useMemo(() => {
    // Keyed by id to remove the repeats. The open read is spread last, so its copy wins when both
    // reads hold the same correction.
    const porId = new Map([...recentes.data, ...abertas.data].map(acao => [acao.id, lerAcao(acao)]))
    const lugar = (acao: AcaoDoChecklist) => ORDEM.indexOf(situacaoDaAcao(acao, dia))
    // Situation decides first, then critical items, then the due date. With a not critical and b
    // critical the second term is 1 - 0 = 1, which puts b ahead.
    return [...porId.values()].sort(
      (a, b) => lugar(a) - lugar(b) || Number(b.critico) - Number(a.critico) || porPrazo(a, b),
    )
  }, [abertas.data, recentes.data, dia])
  return { acoes, ...juntarLeituras(abertas, recentes) }
}

export function ListaDeCorrecoes() {
  const { acoes, carregando, erro } = useCorrecoes()
  const [filtros, mudar] = useFiltrosDaTela(PADRAO)
  const [aberta, setAberta] = useState('')
  const dia = useHoje()
  // Uses the full list, so the figures do not move when someone filters or searches.
  const { abertas, atrasadas, resolvidas, pctNoPrazo, horasParaResolver } = indicadoresDasAcoes(acoes, dia)
  // The same fallback feeds the filter and its choices, so corrections without an owner can be
  // picked as a group.
  const responsavelDe = ({ responsavelNome }: AcaoDoChecklist) => responsavelNome || SEM_RESPONSAVEL
  const achadas = filtrarPorValores(acoes, [
    { valor: filtros.situacao, de: acao => situacaoDaAcao(acao, dia) },
    { valor: filtros.local, de: localDaAcao },
    { valor: filtros.responsavel, de: responsavelDe },
  ]).filter(acao =>
    textoCasa(filtros.busca, acao.itemNome, acao.checklistNome, localDaAcao(acao), acao.responsavelNome),
  )
  // Searched in the full list, not in the filtered one: if a correction is resolved while the
  // filter shows open ones, its window does not vanish halfway. If the id leaves both reads, the
  // window closes.
  const escolhida = acoes.find(({ id }) => id === aberta)

  // Tested before loading, so a failed read shows its message even if the other is still on the
  // way.
  if (erro) return <ErroComTentar mensagem={mensagemDeErro(erro, 'ler as correções')} />
  if (carregando) return <Esqueleto linhas={5} altura="h-16" />
  return (
    <>
      <AntesDaLista titulo="Números das correções">
        <Indicadores
          itens={[
            { rotulo: 'Abertas', valor: abertas, tom: abertas ? 'atencao' : 'neutro' },
            { rotulo: 'Com atraso', valor: atrasadas, tom: atrasadas ? 'grave' : 'neutro' },
            { rotulo: 'Resolvidas', valor: resolvidas, apoio: `em ${DIAS_DAS_ENCERRADAS} dias` },
            { rotulo: 'No prazo', valor: pctNoPrazo === null ? '—' : `${pctNoPrazo}%` },
            {
              rotulo: 'Tempo médio',
              valor: horasParaResolver === null ? '—' : `${horasParaResolver.toLocaleString('pt-BR')} h`,
            },
          ]}
        />
      </AntesDaLista>
      <FiltrosDaLista
        busca={
          <CaixaDeBusca
            valor={filtros.busca}
            aoMudar={busca => mudar({ busca })}
            placeholder="Buscar item, checklist, local ou pessoa…"
          />
        }
        filtros={[
          {
            rotulo: 'Situação',
            valor: filtros.situacao,
            aoMudar: situacao => mudar({ situacao }),
            opcoes: ORDEM.map(id => ({ id, nome: ROTULOS_DA_ACAO[id] })),
            ordenar: false,
            todos: 'Todas',
          },
          {
            rotulo: 'Local',
            valor: filtros.local,
            // The choices come from the unfiltered list, so picking one place does not remove the
            // others from the menu.
            aoMudar: local => mudar({ local }),
            opcoes: opcoesDosValores(acoes, localDaAcao),
          },
          {
            rotulo: 'Responsável',
            valor: filtros.responsavel,
            aoMudar: responsavel => mudar({ responsavel }),
            opcoes: opcoesDosValores(acoes, responsavelDe),
          },
        ]}
        mostrando={achadas.length}
        total={acoes.length}
        nomeDoItem={['correção', 'correções']}
        aoLimpar={() => mudar(PADRAO)}
      />
      {achadas.length ? (
        <ListaLonga itens={achadas} idDe={({ id }) => id} className="flex flex-col gap-2 pb-2" alturaDoItem={76}>
          {acao => <CartaoDaAcao acao={acao} comResponsavel aoAbrir={() => setAberta(acao.id)} />}
        </ListaLonga>
      ) : (
        <Vazio
          titulo={acoes.length ? 'Nenhuma correção com estes filtros' : 'Nenhuma correção por fazer'}
          dica={acoes.length ? undefined : 'Cada item que falha num checklist abre uma aqui.'}
        />
      )}
      {escolhida && <JanelaDaAcao acao={escolhida} aoFechar={() => setAberta('')} />}
    </>
  )
}
