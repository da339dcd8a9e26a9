/*
 * Lays out the month's preview: numbers and closing steps on top, then one tab at a time, and the
 * window of the person opened. Rows come from previa, or from primeirasDeAntes while it is null,
 * so the list can show before the calculation. Panels that need the whole month wait for inteira,
 * which exists only once previa has its checkup. The filters are shared: the numbers on top and
 * the postos tab narrow the same recorte that the list of people reads.
 */
import { memo, useMemo, useState } from 'react'
import { DobroDeBeneficios } from '@/beneficios/pagar/emDobro/DobroDeBeneficios'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { useCollection } from '@/data/leituras/ganchos'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Indicadores } from '@/data/ui/graficos/Indicadores'
import { AntesDaLista } from '@/data/ui/listas/AntesDaLista'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { useFiltrosDaTela, useVistaDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { useEmpresa } from '@/sessao/empresa'
import { PainelDoAdiantamento } from '../adiantamento/PainelDoAdiantamento'
import { LoteDaFolha } from '../contas/LoteDaFolha'
import { CorrigirSemReabrir } from '../diferencas/CorrigirSemReabrir'
import { MesesARever } from '../diferencas/MesesARever'
import { pessoasPorEmpresa, resumoDaContaDePessoas } from '../fechamento/folhaDoGrupo'
import { LancamentosDoMes } from '../lancamentos/janelas/LancamentosDoMes'
import { JanelaDaPessoa } from './JanelaDaPessoa'
import { ID_DA_LISTA, ListaDaPrevia, type Recorte, VISOES } from './lista/ListaDaPrevia'
import { type LinhaDaPrevia, linhasDaPrevia } from './lista/linhasDaPrevia'
import { MARCADORES, type MarcadorDaPrevia } from './lista/marcadores'
import { type NomesDaPrevia, SEM_FILTROS, totaisDe } from './lista/recorte'
import { AvisoDoLimiteSemanal } from './paineis/AvisoDoLimiteSemanal'
import { CheckupDoMes } from './paineis/CheckupDoMes'
import { ComparacaoComOMesAnterior } from './paineis/ComparacaoComOMesAnterior'
import { ConferenciaDosPostos } from './paineis/ConferenciaDosPostos'
import { PassosDoMes } from './paineis/PassosDoMes'
import { RiscoRetroativo } from './paineis/RiscoRetroativo'
import { SaidasDoMes } from './paineis/SaidasDoMes'
import { useAbertosNoCheckup } from './paineis/useAbertosNoCheckup'
import type { Previa, PreviaEmConta } from './tipos'

/**
 * The keys are the values aba takes, and the body below is chosen by comparing against them. A new
 * entry needs its own branch there.
 */
const ABAS = {
  pessoas: 'Pessoas',
  postos: 'Postos',
  lancamentos: 'Lançamentos',
  adiantamento: 'Adiantamento',
  conferencias: 'Conferências',
}

interface Props {
  /** Nula enquanto chegam os registros do mês. */
  previa: Previa | PreviaEmConta | null
  /**
   * Rows shown while previa is null; they also supply the names of the postos until its context
   * arrives.
   */
  primeirasDeAntes: readonly LinhaDaPrevia[]
}

function useNomes({ previa, primeirasDeAntes }: Props): NomesDaPrevia {
  const { data: clientes } = useCollection('clientes')
  const { empresasVisiveis } = useEmpresa()
  const postos = previa?.contexto.postos
  // Until previa brings its own companies, the names come from those visible in the session.
  const empresas = previa?.empresas ?? empresasVisiveis
  return useMemo(() => {
    const deClientes = mapaPorId(clientes)
    const deEmpresas = mapaPorId(empresas)
    return {
      // Once the postos map exists it alone answers, even for an id it lacks. Before that, the
      // name is taken from the first row with the same postoId.
      posto: id => (postos ? postos.get(id)?.nome : primeirasDeAntes.find(({ postoId }) => postoId === id)?.postoNome),
      cliente: id => deClientes.get(id)?.nome,
      empresa: id => deEmpresas.get(id)?.nome,
    }
  }, [postos, clientes, empresas, primeirasDeAntes])
}

interface PropsDosNumeros {
  linhas: readonly LinhaDaPrevia[]
  /** Ainda faltam pessoas: uma soma de algumas pareceria a de todas. */
  somando: boolean
  situacao: string
  aoEscolher: (situacao: string) => void
}

function NumerosDoMes({ linhas, somando, situacao, aoEscolher }: PropsDosNumeros) {
  // Sums the rows received, which are the whole month and not the filtered list, so these figures
  // don't move when a filter changes.
  const { liquido, custo } = totaisDe(linhas)
  const quandoSomado = (valor: string | number) => (somando ? 'Somando…' : valor)
  // Counts rows by marker. A row marked both com-alerta and hora-extra adds one to each, so the
  // counts may add up to more than the number of people.
  const daSituacao = (id: MarcadorDaPrevia) => ({
    rotulo: MARCADORES.find(marcador => marcador.id === id)!.nome,
    valor: quandoSomado(linhas.filter(({ marcadores }) => marcadores.includes(id)).length),
    ativo: situacao === id,
    // Clicking the number already active sends a value that matches no marker, which turns it off.
    aoClicar: () => aoEscolher(situacao === id ? '' : id),
  })
  return (
    <Indicadores
      numaLinha
      itens={[
        {
          rotulo: 'Líquido a pagar',
          valor: quandoSomado(formatarCentavos(liquido)),
        },
        { rotulo: 'Custo da empresa', valor: quandoSomado(formatarCentavos(custo)) },
        ...(['com-alerta', 'com-faltas', 'hora-extra', 'mes-parcial'] as const).map(daSituacao),
      ]}
    />
  )
}

/** A barra do andamento não redesenha milhares de linhas. */
export const MesDaPrevia = memo((props: Props) => {
  const { previa, primeirasDeAntes } = props
  // Null both before the records arrive and while people are still being calculated. Much of what
  // follows uses it as the signal that the month is complete.
  const inteira = previa?.checkup ? previa : null
  const nomes = useNomes(props)
  // People left out of a closing come separately from the rows, and feed the notice about
  // reopening the competência.
  const { linhas, foraDoFechamento } = useMemo(
    () => (previa ? linhasDaPrevia(previa) : { linhas: primeirasDeAntes, foraDoFechamento: [] }),
    [previa, primeirasDeAntes],
  )
  // Collects the escalas of everyone in the calculation, looked up by person id. Someone without
  // an entry adds nothing.
  const lotacoes = useMemo(
    () => inteira?.pessoas.flatMap(({ func }) => inteira.contexto.escalas.get(func.id) ?? []) ?? [],
    [inteira],
  )
  const [aba, setAba] = useVistaDaTela('aba', ABAS)
  const [filtros, filtrar] = useFiltrosDaTela(SEM_FILTROS)
  const [visao, setVisao] = useVistaDaTela('visao', VISOES)
  // visao is kept by a separate hook but travels with the filters. The memo keeps the object's
  // identity until one of them changes.
  const recorte = useMemo(() => ({ ...filtros, visao }), [filtros, visao])
  // Keeps the id and not the row, so an open window follows the person's row when the month is
  // recalculated.
  const [abertaId, setAbertaId] = useState<string | null>(null)
  const abertos = useAbertosNoCheckup()
  // Searches all rows, so a filter that hides the person doesn't close the window. If the row
  // itself goes away, the window isn't drawn.
  const aberta = linhas.find(({ func }) => func.id === abertaId)
  // Stays null until the calculation is complete, since a split by company of only some people
  // would mislead.
  const porEmpresa = inteira && resumoDaContaDePessoas(linhas.length, pessoasPorEmpresa(linhas, inteira.empresas))

  // Sends each part to the hook that owns it: visao to its own setter, the rest to the filters.
  // Changing only the view calls filtrar with nothing to change.
  function recortar({ visao: nova, ...mudanca }: Partial<Recorte>) {
    if (nova) setVisao(nova)
    filtrar(mudanca)
  }
  // Used when a filter is picked outside the list: it applies the filter, forces the list view,
  // which overrides any visao in mudanca, and opens the pessoas tab. Clearing the posto in the
  // postos tab calls recortar instead, so the user stays there.
  function verNaLista(mudanca: Partial<Recorte>) {
    recortar({ ...mudanca, visao: 'lista' })
    setAba('pessoas')
    // The list is mounted only in the pessoas tab, so its element may not exist until React has
    // rendered. If it is still absent on the next frame, there is no scroll.
    requestAnimationFrame(() => document.getElementById(ID_DA_LISTA)?.scrollIntoView({ behavior: 'smooth' }))
  }

  return (
    <>
      <AntesDaLista
        titulo={
          inteira?.checkup.impede && !inteira.fechada
            ? `Impede fechar: ${inteira.checkup.impede}`
            : 'Números, conferência e fechamento'
        }
        jaAberta={abertos.aberto('numeros')}
        aoAlternar={abre => abertos.mudar('numeros', abre)}
      >
        <NumerosDoMes
          linhas={linhas}
          somando={!inteira}
          situacao={recorte.situacao}
          aoEscolher={situacao => verNaLista({ situacao })}
        />
        {inteira && foraDoFechamento.length > 0 && (
          <Aviso>
            Fora do que foi fechado, e sem pagamento neste mês:{' '}
            {foraDoFechamento.map(({ func }) => func.nome).join(', ')}. Para incluir, reabra a competência.
          </Aviso>
        )}
        {inteira ? (
          <>
            <div className="grid items-start gap-2 lg:grid-cols-[11fr_10fr] lg:*:has-[>[aria-expanded=true]]:col-span-full">
              <PassosDoMes previa={inteira} linhas={linhas} />
              <CheckupDoMes previa={inteira} />
            </div>
            <CorrigirSemReabrir previa={inteira} />
            <LoteDaFolha previa={inteira} />
            <DobroDeBeneficios
              onde="previa-da-folha"
              fechadoAte={inteira.contexto.config.fechadoAte}
              nomeDoPosto={nomes.posto}
            />
          </>
        ) : (
          <Esqueleto linhas={2} altura="h-14" />
        )}
      </AntesDaLista>
      <div className="flex flex-wrap items-center justify-between gap-x-4 gap-y-3">
        <Segmentos rotulo="O que ver do mês" valor={aba} opcoes={ABAS} aoMudar={setAba} />
        {inteira && <AntesDaLista naFila titulo="Meses já fechados" avisos={<MesesARever previa={inteira} />} />}
        {aba === 'pessoas' && (
          <Segmentos rotulo="Como ver" valor={visao} opcoes={VISOES} aoMudar={nova => recortar({ visao: nova })} />
        )}
      </div>
      {aba === 'pessoas' && (
        <ListaDaPrevia
          linhas={linhas}
          somando={!inteira}
          nomes={nomes}
          recorte={recorte}
          recortar={recortar}
          aoAbrir={({ func }) => setAbertaId(func.id)}
          porEmpresa={porEmpresa}
        />
      )}
      {aba !== 'pessoas' && !inteira && <Esqueleto linhas={8} altura="h-14" />}
      {aba === 'postos' && inteira && (
        <ConferenciaDosPostos
          previa={inteira}
          nomes={nomes}
          postoFiltrado={recorte.postoId}
          aoFiltrar={postoId => (postoId ? verNaLista({ postoId }) : recortar({ postoId }))}
        />
      )}
      {aba === 'lancamentos' && inteira && <LancamentosDoMes previa={inteira} />}
      {aba === 'adiantamento' && inteira && <PainelDoAdiantamento previa={inteira} />}
      {aba === 'conferencias' && inteira && (
        <>
          <AvisoDoLimiteSemanal lotacoes={lotacoes} hoje={inteira.hoje} />
          <ComparacaoComOMesAnterior previa={inteira} />
          <SaidasDoMes previa={inteira} />
          <RiscoRetroativo previa={inteira} />
        </>
      )}
      {previa && aberta && <JanelaDaPessoa previa={previa} linha={aberta} aoFechar={() => setAbertaId(null)} />}
    </>
  )
})
