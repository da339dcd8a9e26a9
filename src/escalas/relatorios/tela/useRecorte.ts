/*
 * Loads the registers shared by the reports and turns the filter choice into something the reports
 * can apply. The raw lists become maps by id, the filter options are narrowed by company and
 * client, and `passaPosto` answers whether a post counts on a given day. Everything leaves in one
 * object, whose inferred type is `Recorte`. An empty string in a filter means no restriction.
 */
import { useMemo } from 'react'
import { useFichasDaEquipe } from '@/cadastro/equipe/useQuadroDaEquipe'
import type { Dia } from '@/data/calendario/dias'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { useConhecedorDosPostos } from '@/data/empresa/useConhecedorDosPostos'
import { useRecorteDaOperacao } from '@/data/empresa/useRecorteDaOperacao'
import { useCollection } from '@/data/leituras/ganchos'
import { naData } from '@/data/passado/passado'
import { type Filtro, opcoesDistintas } from '@/data/ui/listas/opcoes'
import { useFiltrosDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { lotacoesVividas } from '../../jornada/lotacoesVividas'
import { opcoesDosPostos } from '../../jornada/postoComCliente'

const SEM_FILTROS = { posto: '', cliente: '', pessoa: '' }

/**
 * Uses the id as the option's value and the name as its label.
 */
const opcoesDe = (registros: readonly { id: string; nome: string }[]) =>
  opcoesDistintas(
    registros,
    ({ id }) => id,
    (_, { nome }) => nome,
  )

/** Os cadastros de que todos os relatórios precisam, e o que os filtros e a empresa do cabeçalho deixam ver deles. */
export function useRecorte() {
  const postos = useCollection('postos')
  const clientes = useCollection('clientes')
  const escalas = useCollection('escalas')
  const contratos = useCollection('contratos')
  const equipe = useFichasDaEquipe()
  const daEmpresa = useRecorteDaOperacao(postos.data, contratos.data)
  const conhece = useConhecedorDosPostos(contratos.data)
  const [escolha, escolher] = useFiltrosDaTela(SEM_FILTROS)
  const cadastros = useMemo(
    () => ({ postos: mapaPorId(postos.data), clientes: mapaPorId(clientes.data), pessoas: mapaPorId(equipe.data) }),
    [postos.data, clientes.data, equipe.data],
  )
  // De um posto de outra empresa, só interessa aquele em que esteve alguém que se vê.
  const postosAEscolher = useMemo(() => {
    const comGente = new Set(lotacoesVividas(escalas.data).map(({ postoId }) => postoId))
    // Passing the company selection is required in both cases. After that, the post must either be
    // known to the user's scope or appear in some allocation that was loaded.
    return postos.data.filter(posto => daEmpresa.passa(posto.id) && (conhece(posto) || comGente.has(posto.id)))
  }, [postos.data, escalas.data, daEmpresa, conhece])
  // The post list follows the chosen client: with none chosen, the '' in the test lets every post
  // through. Clients and people are not narrowed by the other filters.
  const opcoes = useMemo(
    () => ({
      cliente: opcoesDe(clientes.data),
      posto: opcoesDe(
        opcoesDosPostos(
          postosAEscolher.filter(({ clienteId }) => [clienteId, ''].includes(escolha.cliente)),
          clientes.data,
        ),
      ),
      pessoa: opcoesDe(equipe.data),
    }),
    [clientes.data, postosAEscolher, equipe.data, escolha.cliente],
  )

  const filtro = (campo: keyof typeof escolha, rotulo: string): Filtro => ({
    rotulo,
    valor: escolha[campo],
    opcoes: opcoes[campo],
    // Changing the client also clears the post, which might belong to the previous client and
    // leave the report empty. For client "c1" the change is { posto: '', cliente: 'c1' }; for the
    // other fields the spread of `false` adds nothing.
    aoMudar: id => escolher({ ...(campo === 'cliente' && { posto: '' }), [campo]: id }),
  })
  const passaPosto = useMemo(
    () => (postoId: string, dia: Dia) => {
      const posto = cadastros.postos.get(postoId)
      // The client is the one the post had on that day, not today's. A post absent from the map
      // can still pass while no client is chosen, but never passes a client filter, as its client
      // can't be checked.
      return (
        daEmpresa.passa(postoId) &&
        (!escolha.posto || postoId === escolha.posto) &&
        (!escolha.cliente || (!!posto && naData(posto, dia).clienteId === escolha.cliente))
      )
    },
    [daEmpresa, escolha, cadastros],
  )
  return {
    ...cadastros,
    escolha,
    passaPosto,
    escalas: escalas.data,
    comDinheiro: !equipe.ehOQuadro,
    leituras: [postos, clientes, escalas, contratos, equipe],
    filtros: [filtro('cliente', 'Cliente'), filtro('posto', 'Posto'), filtro('pessoa', 'Pessoa')],
    limpar: () => escolher(SEM_FILTROS),
  }
}

export type Recorte = ReturnType<typeof useRecorte>
