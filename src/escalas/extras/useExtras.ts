/*
 * Feeds a screen that lists extras. The query brings those of the period, or the pending ones; the
 * selected company narrows them into one base list, from which come the total and the options
 * taken from the data; the chosen filters and the name search then narrow that list into the
 * extras shown.
 */
import { onde } from '@nuvem/cliente/banco'
import { useMemo } from 'react'
import type { Periodo } from '@/data/calendario/dias'
import { passaNaEmpresa } from '@/data/empresa/escopo'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { textoCasa } from '@/data/ui/listas/busca'
import { type Filtro, type Opcoes, opcoesDistintas, opcoesDosValores } from '@/data/ui/listas/opcoes'
import { periodoValido } from '@/data/ui/listas/periodo'
import { useFiltrosDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { useEmpresa } from '@/sessao/empresa'
import { entreOsDias } from '../conferir/historicoDaEscala'
import { extrasEmOrdem, SITUACOES_DO_EXTRA, SITUACOES_PENDENTES, VINCULOS_DO_EXTRA } from './extra'

/**
 * Each name is at once a key of the choice on screen and a field of the extra, compared by strict
 * equality; a field with no choice lets every extra through.
 */
const CAMPOS = ['postoId', 'clienteId', 'funcao', 'vinculo', 'status'] as const
type Campo = (typeof CAMPOS)[number]
/**
 * Also what limpar hands back, so a field added to CAMPOS needs its entry here to be cleared with
 * the others.
 */
const SEM_FILTROS = { busca: '', postoId: '', clienteId: '', funcao: '', vinculo: '', status: '' }

const VINCULOS = VINCULOS_DO_EXTRA
const SITUACOES = SITUACOES_DO_EXTRA

/** Os extras de um período ou, sem ele, os pendentes de qualquer data; e os filtros que os estreitam. */
export function useExtras(periodo: Periodo | null) {
  // An invalid period asks for no collection at all, rather than falling back to the pending ones,
  // which are only for a null period.
  const { data, carregando, erro } = useCollection(
    periodo && !periodoValido(periodo) ? semColecao : 'extras',
    ...(periodo ? entreOsDias(periodo.de, periodo.ate) : [onde('status', 'in', [...SITUACOES_PENDENTES])]),
  )
  const { data: listaDeClientes } = useCollection('clientes')
  const clientes = useMemo(() => mapaPorId(listaDeClientes), [listaDeClientes])
  const { empresaSelecionada } = useEmpresa()
  // Kept apart from the filters on purpose of the options: choosing one post must not make the
  // others vanish from the list.
  const todos = useMemo(
    () => extrasEmOrdem(data.filter(extra => passaNaEmpresa(extra.empresaDaPessoa, empresaSelecionada))),
    [data, empresaSelecionada],
  )
  const [escolha, escolher] = useFiltrosDaTela(SEM_FILTROS)
  const { busca } = escolha

  const filtro = (campo: Campo, rotulo: string, opcoes: Opcoes): Filtro => ({
    rotulo,
    opcoes,
    valor: escolha[campo],
    ordenar: false,
    aoMudar: id => escolher({ [campo]: id }),
  })
  // Until the clients arrive, or if one no longer exists, the name is undefined; carregando and
  // erro speak only of the extras.
  const nomeDoCliente = (id: string) => clientes.get(id)?.nome
  return {
    carregando,
    erro,
    busca,
    setBusca: (texto: string) => escolher({ busca: texto }),
    nomeDoCliente,
    total: todos.length,
    extras: todos.filter(
      extra => CAMPOS.every(c => !escolha[c] || extra[c] === escolha[c]) && textoCasa(busca, extra.funcionarioNome),
    ),
    filtros: [
      filtro(
        'postoId',
        'Posto',
        opcoesDistintas(
          todos,
          e => e.postoId,
          (_, e) => e.postoNome,
        ),
      ),
      filtro(
        'clienteId',
        'Cliente',
        opcoesDistintas(todos, e => e.clienteId, nomeDoCliente),
      ),
      filtro(
        'funcao',
        'Função',
        opcoesDosValores(todos, e => e.funcao),
      ),
      filtro('vinculo', 'Vínculo', VINCULOS),
      filtro('status', 'Situação', SITUACOES),
    ],
    limpar: () => escolher(SEM_FILTROS),
  }
}
