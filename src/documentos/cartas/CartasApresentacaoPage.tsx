/*
 * Lists the letters of introduction dated within a chosen period. The period goes into the query
 * itself, while company access, the select filters and the search are applied afterwards in
 * memory. Data flows from the query to cartas (allowed companies, highest number first) and then
 * to achadas (what passes the filters), and both go to TelaDeLista. Filter options and search
 * suggestions come from cartas, so narrowing the list does not shrink the choices.
 */
import { onde } from '@nuvem/cliente/banco'
import { FileUser } from 'lucide-react'
import { useMemo } from 'react'
import { diaBr } from '@/data/calendario/textos'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { BuscaComSugestoes } from '@/data/ui/listas/BuscaComSugestoes'
import { ComApoio } from '@/data/ui/listas/ComApoio'
import type { Coluna } from '@/data/ui/listas/DataTable'
import { PeriodoRapido, usePeriodoRapido } from '@/data/ui/listas/PeriodoRapido'
import { periodoValido } from '@/data/ui/listas/periodo'
import { TelaDeLista } from '@/data/ui/listas/TelaDeLista'
import { useFiltrosDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { useEmpresa } from '@/sessao/empresa'
import type { CartaDeApresentacao } from '../tipos'
import { AcoesDaCarta } from './AcoesDaCarta'
import { filtrarCartas, opcoesDosFiltrosDasCartas, pessoasDasCartas, SEM_FILTROS } from './listaDasCartas'
import { numeroDaCarta, textoDoMotivo } from './motivosDaCarta'
import { SeloDaCarta } from './SeloDaCarta'

/**
 * Each key reads the value in filtros, names the field passed to mudar and picks the list in
 * opcoes, so it must exist in both objects.
 */
const FILTROS = [
  ['postoId', 'Posto'],
  ['clienteId', 'Cliente'],
  ['empresaId', 'Empresa'],
  ['motivo', 'Motivo'],
  ['situacao', 'Situação'],
] as const

export function CartasApresentacaoPage() {
  const [periodo, mudarPeriodo] = usePeriodoRapido()
  const [filtros, mudar] = useFiltrosDaTela(SEM_FILTROS)
  const { de, ate } = periodo
  // When periodoValido refuses the period, semColecao takes the place of the collection name; the
  // hook itself still has to run on every render. Both ends of the period are inclusive.
  const { data, ...leitura } = useCollection(
    periodoValido(periodo) ? 'cartas_apresentacao' : semColecao,
    onde('data', '>=', de),
    onde('data', '<=', ate),
  )
  const { data: empresas } = useCollection('empresas')
  const { data: postos } = useCollection('postos')
  const { data: clientes } = useCollection('clientes')
  const { pertenceEmpresa } = useEmpresa()
  // filter builds a new array, so the in-place sort leaves the hook's data untouched.
  const cartas = useMemo(
    () => data.filter(({ empresaId }) => pertenceEmpresa(empresaId)).sort((a, b) => b.numero - a.numero),
    [data, pertenceEmpresa],
  )
  // Names are looked up in maps rebuilt only when one of the lists changes; an id with no record
  // gives undefined instead of throwing.
  const opcoes = useMemo(() => {
    const nomeEm = (registros: readonly { id: string; nome: string }[]) => {
      const porId = mapaPorId(registros)
      return (id: string) => porId.get(id)?.nome
    }
    return opcoesDosFiltrosDasCartas(cartas, {
      posto: nomeEm(postos),
      cliente: nomeEm(clientes),
      empresa: nomeEm(empresas),
    })
  }, [cartas, postos, clientes, empresas])
  const achadas = useMemo(() => filtrarCartas(cartas, filtros), [cartas, filtros])

  const colunas: Coluna<CartaDeApresentacao>[] = [
    {
      key: 'numero',
      header: 'Nº',
      sortable: true,
      // accessor hands over the raw number; the formatting stays in the cell.
      accessor: ({ numero }) => numero,
      render: ({ numero, data: dia }) => <ComApoio apoio={[diaBr(dia)]}>{numeroDaCarta(numero)}</ComApoio>,
    },
    {
      key: 'pessoa',
      header: 'Colaborador',
      sortable: true,
      accessor: ({ pessoa }) => pessoa?.nome ?? '',
      cede: { peso: 2, minimoPx: 160 },
      // The || also catches an empty name, and pessoa may be missing altogether; the letter keeps
      // its row either way.
      render: ({ pessoa }) => <ComApoio apoio={[pessoa?.funcao]}>{pessoa?.nome || 'Pessoa apagada'}</ComApoio>,
    },
    {
      key: 'posto',
      header: 'Posto',
      cede: { peso: 2, minimoPx: 160 },
      // With a posto, that is the main text and the recipient's name goes underneath. Without one
      // the name moves up, and the falsy support entry avoids showing it twice.
      render: ({ destinatario }) => (
        <ComApoio apoio={[destinatario.posto && destinatario.nome]}>{destinatario.posto || destinatario.nome}</ComApoio>
      ),
    },
    {
      key: 'periodo',
      header: 'Motivo',
      cede: { peso: 1, minimoPx: 140 },
      // A letter without fim shows just its start day, with no " a ".
      render: ({ motivo, motivoOutro = '', inicio, fim }) => (
        <ComApoio apoio={[diaBr(inicio) + (fim ? ` a ${diaBr(fim)}` : '')]}>
          {textoDoMotivo(motivo, motivoOutro)}
        </ComApoio>
      ),
    },
    { key: 'situacao', header: 'Situação', render: carta => <SeloDaCarta carta={carta} /> },
    {
      key: 'acoes',
      header: '',
      // A letter without pessoa stays in the list but offers no actions.
      render: carta => (carta.pessoa ? <AcoesDaCarta carta={carta} empresas={empresas} /> : null),
    },
  ]

  return (
    <TelaDeLista
      titulo="Cartas de apresentação"
      subtitulo="Quem foi apresentado a cada posto. Uma carta nova nasce na ficha do colaborador, em Documentos."
      leitura={leitura}
      oQue="as cartas"
      vazio={{
        icone: <FileUser />,
        titulo: 'Nenhuma carta neste período',
        dica: 'Uma carta nova nasce na ficha do colaborador, em Documentos.',
      }}
      lista={{
        linhas: cartas,
        visiveis: achadas,
        filtros: {
          periodo: <PeriodoRapido valor={periodo} aoMudar={mudarPeriodo} />,
          busca: (
            <BuscaComSugestoes
              valor={filtros.busca}
              aoMudar={busca => mudar({ busca })}
              itens={pessoasDasCartas(cartas)}
              placeholder="Buscar pessoa, número ou posto…"
            />
          ),
          filtros: FILTROS.map(([campo, rotulo]) => ({
            rotulo,
            valor: filtros[campo],
            aoMudar: valor => mudar({ [campo]: valor }),
            opcoes: opcoes[campo],
          })),
          nomeDoItem: ['carta', 'cartas'],
          deOnde: 'do período',
          aoLimpar: () => mudar(SEM_FILTROS),
        },
      }}
      semAchados="Nenhuma carta com estes filtros."
      columns={colunas}
      getRowId={({ id }) => id}
    />
  )
}
