/*
 * Renders the windows that turn the month's proposals into draft orders. Two entry points, one for
 * the whole month and one for a single benefit, compute their proposals with propostasDoMes and
 * hand them to the same inner window, Montagem. There the user ticks rows, picks suppliers and a
 * payment form, and the ticked proposals go to montar. Ticks, payment form, people chosen and
 * operator are local state, while the lines and orders come from central, so a new central
 * recomputes the proposals and leaves the ticks in place.
 */
import { type ReactNode, useMemo, useState } from 'react'
import { EscolhaDeQuem } from '@/cadastro/equipe/EscolhaDeQuem'
import { ESCOLHA_VAZIA, type EscolhaDePessoas, pessoasDaEscolha } from '@/cadastro/equipe/escolha'
import { mesBr } from '@/data/calendario/textos'
import { pluralizar } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { LinhaDeMarcar, NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { Janela } from '@/data/ui/janelas/Janela'
import { ListaDoFiltro } from '@/data/ui/listas/filtros'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import type { Beneficio } from '../../compraDeBeneficio'
import type { FormaDePagamento } from '../../operadoras/fornecedoras'
import { ROTULOS_DOS_BENEFICIOS } from '../../pedidos/estados'
import { filtrarPorOperadora, operadorasDasPropostas, pessoaParaEscolha } from '../../pedidos/recorteDoPedido'
import { CampoDaForma, CampoDaFornecedora } from '../campos'
import { fichaDosBeneficios } from '../enderecos'
import { useMontarPedidos } from '../useMontarPedidos'
import { faltaCartao } from './linhas'
import { SEM_OPERADORA } from './operadorasDoMes'
import { type PropostaDoMes, propostasDoMes } from './pedidosDoMes'
import type { LinhaDaCentral } from './pendencias'
import type { Central } from './useCentral'

/**
 * Serves as both the React key and the key in marcas. The operator takes part only for VT, giving
 * for instance "VT,e1,op9" against "VR,e1,false". For other benefits the supplier can be chosen in
 * the row itself, and a key that changed with it would lose the tick and remount the row.
 */
const idDa = ({ proposta: { beneficio, empresaId, operadora } }: PropostaDoMes) =>
  [beneficio, empresaId, beneficio === 'VT' && operadora].join()

/**
 * Counts of zero and false conditions are falsy, so filter(Boolean) drops them and the separator
 * appears only between parts that have something to say.
 */
const detalhesDa = ({ novas, jaComprados, peloSaldo, emRascunho, faltaFornecedora }: PropostaDoMes) =>
  [
    `${novas.linhas.length} pessoa(s)`,
    formatarCentavos(novas.totalCentavos),
    jaComprados && `${jaComprados} já comprada(s)`,
    peloSaldo && `${peloSaldo} só pelo que falta`,
    emRascunho && `${emRascunho} já em outro rascunho`,
    novas.foraDoPedido.length && `${novas.foraDoPedido.length} fora do pedido`,
    faltaFornecedora && 'falta escolher a fornecedora',
  ]
    .filter(Boolean)
    .join(' · ')

interface PropsDaJanela {
  central: Central
  aoFechar: () => void
}

/** Quem tem vale a receber e não tem cartão em que carregar: a janela diz quantos são e onde se conserta. */
function SemCartao({ linhas }: { linhas: readonly LinhaDaCentral[] }) {
  // faltaCartao asks for a value above nothing, so someone whose semCartao carries zero centavos
  // is not listed here.
  const pessoas = linhas.filter(faltaCartao)
  if (!pessoas.length) return null
  return (
    <Aviso>
      <p>
        <b>{pluralizar(pessoas.length, 'pessoa', 'pessoas')} sem cartão de transporte:</b> o valor que não tem cartão
        fica fora do pedido. Cadastre o trajeto e o cartão na ficha, aba Benefícios, em “Vale-transporte”.
      </p>
      <details className="mt-1">
        <summary className="cursor-pointer font-medium">Abrir as fichas</summary>
        <ul className="mt-1 flex max-h-40 flex-wrap gap-x-3 gap-y-1 overflow-y-auto">
          {pessoas.map(({ func: { id, nome } }) => (
            <li key={id}>
              <LinkDeRota to={fichaDosBeneficios(id)}>{nome}</LinkDeRota>
            </li>
          ))}
        </ul>
      </details>
    </Aviso>
  )
}

interface PropsDaMontagem extends PropsDaJanela {
  titulo: string
  /** De quem se tiraram as propostas. */
  linhas: readonly LinhaDaCentral[]
  propostas: readonly PropostaDoMes[]
  /**
   * True when the proposals come from a chosen part of the people: hand-picked, refined, or
   * narrowed by the screen's filter. The whole-month window passes false. The operator picked
   * inside the window does not enter into it.
   */
  selecao: boolean
  children?: ReactNode
}

/**
 * Receives proposals already computed and decides which of them go to montar. It sends novas, what
 * is still to be bought, and not the full proposta, which serves to label the row and to build its
 * key.
 */
function Montagem({ central, titulo, linhas, propostas, selecao, aoFechar, children }: PropsDaMontagem) {
  const { montar, montando } = useMontarPedidos(aoFechar)
  const [forma, setForma] = useState<FormaDePagamento>('boleto')
  // Holds only the ticks the user has touched; other rows follow the default computed below. With
  // 5 new people, a row starts ticked when 3 of them sit in another draft (3 < 5) and unticked
  // when 5 do. Storing the defaults here would freeze them while central changes.
  const [marcas, setMarcas] = useState<Record<string, boolean>>({})
  // O que já espera inteiro num rascunho só se monta de novo a pedido.
  const marcada = (uma: PropostaDoMes) => marcas[idDa(uma)] ?? uma.emRascunho < uma.novas.linhas.length
  // A ticked row still stays out while its supplier is unset. The button's count and the total
  // both come from this list, so they match what is sent.
  const aMontar = propostas.filter(uma => marcada(uma) && !uma.faltaFornecedora).map(({ novas }) => novas)
  return (
    <Janela
      open
      size="lg"
      title={titulo}
      subtitulo={`${mesBr(central.competencia)} · cada pedido nasce em rascunho; outra pessoa aprova`}
      aoFechar={aoFechar}
      principal={{
        rotulo: `Montar ${aMontar.length} pedido(s)`,
        fazendo: 'Montando…',
        gravando: montando,
        disabled: !propostas.length,
        // The payment form and the selecao flag apply to the whole batch, not to one row.
        aoClicar: () => montar(aMontar, { forma, selecao }),
      }}
    >
      <div className="flex flex-col gap-4">
        {children}
        <SemCartao linhas={linhas} />
        {!propostas.length && <NotaDoFormulario>Não há o que comprar para estas pessoas neste mês.</NotaDoFormulario>}
        <ul className="divide-y divide-slate-200">
          {propostas.map(uma => {
            const { beneficio, empresaId, empresaNome, operadoraNome } = uma.proposta
            return (
              <li key={idDa(uma)} className="grid items-center gap-2 py-2 tabular-nums sm:grid-cols-[1fr_14rem]">
                <LinhaDeMarcar
                  checked={marcada(uma)}
                  detalhe={detalhesDa(uma)}
                  aoMudar={valor => setMarcas({ ...marcas, [idDa(uma)]: valor })}
                >
                  {ROTULOS_DOS_BENEFICIOS[beneficio]} · {empresaNome}
                </LinhaDeMarcar>
                {beneficio === 'VT' ? (
                  <span className="text-sm text-slate-700">{operadoraNome}</span>
                ) : (
                  <CampoDaFornecedora
                    beneficio={beneficio}
                    empresaId={empresaId}
                    empresaNome={empresaNome}
                    de={central}
                  />
                )}
              </li>
            )
          })}
        </ul>
        <div className="flex flex-wrap items-end justify-between gap-3">
          <CampoDaForma forma={forma} aoMudar={setForma} />
          <p className="font-semibold tabular-nums">
            Total: {formatarCentavos(aMontar.reduce((soma, { totalCentavos }) => soma + totalCentavos, 0))}
          </p>
        </div>
      </div>
    </Janela>
  )
}

export function MontarOMes({ central, aoFechar }: PropsDaJanela) {
  // central is passed twice because it also supplies the month data that propostasDoMes needs to
  // price and group the lines.
  const propostas = useMemo(() => propostasDoMes(central.linhas, central, central.pedidos), [central])
  return (
    <Montagem
      titulo="Montar o mês inteiro"
      selecao={false}
      linhas={central.linhas.VT}
      central={central}
      propostas={propostas}
      aoFechar={aoFechar}
    />
  )
}

interface PropsDoPedido extends PropsDaJanela {
  beneficio: Beneficio
  /** As do filtro da tela. */
  linhas: readonly LinhaDaCentral[]
  /**
   * Tells whether linhas was already narrowed by the screen. It turns on the warning when nobody
   * is marked, and makes the result count as a selection.
   */
  filtrado: boolean
  marcados: ReadonlySet<string>
  operadoraDoFiltro: string
}

export function MontarOPedido({
  central,
  beneficio,
  linhas,
  filtrado,
  marcados,
  operadoraDoFiltro,
  aoFechar,
}: PropsDoPedido) {
  const { base, clientes, nomeDoCliente } = central
  // The screen's SEM_OPERADORA entry is a filter value and not an operator id, so it is not
  // carried over. The prop gives the starting choice alone; later changes to it do not move this
  // state.
  const [operadora, setOperadora] = useState(operadoraDoFiltro === SEM_OPERADORA ? '' : operadoraDoFiltro)
  // People marked on the screen open the window in manual mode with their ids filled in; with no
  // marks it opens on everyone within reach. This too is read on the first render only.
  const [quem, setQuem] = useState<EscolhaDePessoas>({
    ...ESCOLHA_VAZIA,
    modo: marcados.size ? 'manual' : 'todos',
    ids: [...marcados],
  })
  // As marcas valem também para quem o filtro de agora esconde.
  const aoAlcance = marcados.size ? central.linhas[beneficio] : linhas
  // Each person carries their own linha along, so that after pessoasDaEscolha has filtered them
  // the line can be taken straight back without a search by id.
  const pessoas = useMemo(
    () => aoAlcance.map(linha => ({ ...pessoaParaEscolha(linha, nomeDoCliente), linha })),
    [aoAlcance, nomeDoCliente],
  )
  const escolhidas = useMemo(() => pessoasDaEscolha(pessoas, quem).map(({ linha }) => linha), [pessoas, quem])
  // A single benefit is given, and propostasDoMes treats the absent ones as having no lines. The
  // conference against existing orders is therefore the same as in the whole-month window.
  const todas = useMemo(
    () => propostasDoMes({ [beneficio]: escolhidas }, central, central.pedidos),
    [beneficio, escolhidas, central],
  )
  // The operator options are drawn from this unfiltered list, so picking one operator does not
  // remove the others from the choice.
  const propostas = todas.map(({ proposta }) => proposta)
  // filtrarPorOperadora works on bare proposals, while the window needs the wrappers with their
  // counts. The set matches them back by object identity, which relies on the filter returning the
  // same objects it was given; copies would match nothing and empty the window.
  const daOperadora = new Set(filtrarPorOperadora(propostas, operadora))
  const aMao = quem.modo !== 'todos' || Object.values(quem.refino).some(Boolean)
  return (
    <Montagem
      titulo={`Montar o pedido de ${ROTULOS_DOS_BENEFICIOS[beneficio].toLowerCase()}`}
      propostas={todas.filter(({ proposta }) => daOperadora.has(proposta))}
      selecao={aMao || filtrado}
      linhas={escolhidas}
      central={central}
      aoFechar={aoFechar}
    >
      {filtrado && !marcados.size && (
        <NotaDoFormulario tom="atencao">Só entram as pessoas do filtro da tela.</NotaDoFormulario>
      )}
      <EscolhaDeQuem
        pessoas={pessoas}
        clientes={clientes}
        postos={[...base.postosById.values()]}
        empresas={base.empresas}
        valor={quem}
        aoMudar={setQuem}
      />
      <ListaDoFiltro
        rotulo="Operadora"
        todos="Todas"
        valor={operadora}
        aoMudar={setOperadora}
        opcoes={operadorasDasPropostas(propostas)}
      />
    </Montagem>
  )
}
