/*
 * Draws the filter bar of a report from the filter keys the catalogue lists for it. It holds no
 * state: the current values come in through recorte, and each control hands a partial change to
 * mudar, so the parent decides what is kept. List filters are declared in one table and picked by
 * key, while dates, selectors and check boxes are tested one by one. A few controls depend on the
 * report id or on another value instead of a key.
 */
import type { ReactNode } from 'react'
import { hoje } from '@/data/calendario/fuso'
import { compararTexto } from '@/data/texto/basico'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import { CampoDeFiltro, FiltrosDaLista } from '@/data/ui/listas/filtros'
import { type Filtro, type OpcaoDeFiltro, opcoesDistintas } from '@/data/ui/listas/opcoes'
import { PeriodoRapido } from '@/data/ui/listas/PeriodoRapido'
import { categoriasDoAlmox } from '../saldos/vocabulario'
import type { ChaveDoFiltro, RelatorioDoCatalogo } from './catalogo'
import { AGRUPAMENTOS } from './construtores/consumo'
import { ESPECIES_DE_DOCUMENTO } from './construtores/porUsuario'
import { JANELAS } from './construtores/validades'
import type { DadosDosRelatorios, RecorteDoRelatorio } from './modelo'

export interface OpcoesDosFiltros {
  clientes: readonly OpcaoDeFiltro[]
  postos: readonly (OpcaoDeFiltro & { clienteId: string | null })[]
  pessoas: readonly OpcaoDeFiltro[]
}

interface Props {
  relatorio: RelatorioDoCatalogo
  recorte: RecorteDoRelatorio
  mudar: (campos: Partial<RecorteDoRelatorio>) => void
  dados: DadosDosRelatorios
  opcoes: OpcoesDosFiltros
  /** A posição passada se conta com todos os movimentos, e nem todos os podem ler. */
  semDiaPassado: boolean
}

/**
 * Kept as text because recorte.dias is text; the starting value '90' set in recorteInicial has to
 * stay among them for the field to show a matching option.
 */
const DIAS_PARADOS = ['30', '60', '90', '180', '365']

const PARA_AGRUPAR = {
  posto: AGRUPAMENTOS.posto.rotulo,
  cliente: AGRUPAMENTOS.cliente.rotulo,
  pessoa: AGRUPAMENTOS.pessoa.rotulo,
  setor: AGRUPAMENTOS.setor.rotulo,
  item: AGRUPAMENTOS.item.rotulo,
}
/**
 * An array is needed to keep this order: JavaScript walks integer-like keys first, so an object
 * with these keys would list 30, 60 and 90 before vencidos.
 */
const JANELAS_EM_ORDEM = (['vencidos', '30', '60', '90', 'todos'] as const).map(id => ({ id, nome: JANELAS[id] }))

export function FiltrosDoRelatorio({ relatorio, recorte, mudar, dados, opcoes, semDiaPassado }: Props) {
  const tem = (chave: ChaveDoFiltro) => relatorio.filtros.includes(chave)
  // Built from the documents of the loaded period, so the choices change with the period: someone
  // who launched nothing in it is not offered.
  const usuarios = opcoesDistintas(
    dados.documentosDoPeriodo,
    ({ criadoPor }) => criadoPor?.uid,
    (_, { criadoPor }) => criadoPor?.nome,
  )
  // With a client chosen, only its postos remain, and those with a null clienteId drop out. An
  // empty clienteId leaves the full list.
  const postos = recorte.clienteId
    ? opcoes.postos.filter(({ clienteId }) => clienteId === recorte.clienteId)
    : opcoes.postos
  // The first local keeps its place at the top and the rest are sorted by name: Central, Sul,
  // Norte becomes Central, Norte, Sul. The local filter below passes ordenar: false to keep this
  // order.
  const [principal, ...outrosLocais] = dados.locais
  const locais = [principal!, ...outrosLocais.toSorted((a, b) => compararTexto(a.nome, b.nome))]

  // Pairs each key with its filter; the order here is the order handed to FiltrosDaLista, whatever
  // the order in the catalogue entry.
  const listas: [ChaveDoFiltro, Filtro][] = [
    [
      'local',
      {
        rotulo: 'Almoxarifado',
        valor: recorte.localId,
        opcoes: locais,
        ordenar: false,
        aoMudar: localId => mudar({ localId }),
      },
    ],
    [
      'categoria',
      {
        rotulo: 'Categoria',
        todos: 'Todas',
        valor: recorte.categoria,
        opcoes: categoriasDoAlmox,
        ordenar: false,
        aoMudar: categoria => mudar({ categoria }),
      },
    ],
    [
      'cliente',
      {
        rotulo: 'Cliente',
        valor: recorte.clienteId,
        opcoes: opcoes.clientes,
        // Clearing the posto in the same change avoids a pair that cannot match, such as client A
        // with a posto of client B, which would no longer be in the narrowed list either.
        aoMudar: clienteId => mudar({ clienteId, postoId: '' }),
      },
    ],
    ['posto', { rotulo: 'Posto', valor: recorte.postoId, opcoes: postos, aoMudar: postoId => mudar({ postoId }) }],
    [
      'pessoa',
      {
        rotulo: 'Pessoa',
        todos: 'Todas',
        valor: recorte.pessoaId,
        opcoes: opcoes.pessoas,
        aoMudar: pessoaId => mudar({ pessoaId }),
      },
    ],
    [
      'usuario',
      { rotulo: 'Lançado por', valor: recorte.usuario, opcoes: usuarios, aoMudar: usuario => mudar({ usuario }) },
    ],
    [
      'tipoDoc',
      {
        rotulo: 'Tipo de documento',
        valor: recorte.tipoDoc,
        opcoes: ESPECIES_DE_DOCUMENTO,
        ordenar: false,
        aoMudar: tipoDoc => mudar({ tipoDoc }),
      },
    ],
  ]
  // Called as a plain function, not rendered as a component, so the boxes are not remounted when
  // this function is created anew on each render.
  const caixa = (rotulo: string, marcado: boolean, aoMudar: (marcado: boolean) => void): ReactNode => (
    <LinhaDeMarcar checked={marcado} aoMudar={aoMudar}>
      {rotulo}
    </LinhaDeMarcar>
  )

  // The boxes for zeroed items and for detail by item, and the choice of view, test relatorio.id,
  // so a new report gets them only by a change here, not through filtros. The date field needs its
  // key and also semDiaPassado to be false; when it is not drawn, nothing in this bar changes
  // recorte.data.
  return (
    <FiltrosDaLista
      periodo={tem('periodo') && <PeriodoRapido valor={recorte.periodo} aoMudar={periodo => mudar({ periodo })} />}
      busca={<CaixaDeBusca valor={recorte.busca} aoMudar={busca => mudar({ busca })} />}
      filtros={listas.flatMap(([chave, filtro]) => (tem(chave) ? filtro : []))}
    >
      {tem('data') && !semDiaPassado && (
        <CampoDeFiltro nome="Posição em">
          <CampoData value={recorte.data} max={hoje()} aoMudar={data => mudar({ data })} />
        </CampoDeFiltro>
      )}
      {tem('agrupar') && (
        <CampoDeFiltro nome="Agrupar por">
          <Selecao value={recorte.agrupar} opcoes={PARA_AGRUPAR} aoEscolher={agrupar => mudar({ agrupar })} />
        </CampoDeFiltro>
      )}
      {tem('dias') && (
        <CampoDeFiltro nome="Sem saída há">
          <Selecao
            value={recorte.dias}
            opcoes={DIAS_PARADOS.map(dias => ({ id: dias, nome: `${dias} dias ou mais` }))}
            aoEscolher={dias => mudar({ dias })}
          />
        </CampoDeFiltro>
      )}
      {tem('destinoTipo') && (
        <CampoDeFiltro nome="Com quem">
          <Selecao
            value={recorte.destinoTipo}
            vazio="Pessoas e postos"
            opcoes={{ pessoa: 'Só pessoas', posto: 'Só postos' }}
            aoEscolher={destinoTipo => mudar({ destinoTipo })}
          />
        </CampoDeFiltro>
      )}
      {tem('validade') && (
        <>
          <CampoDeFiltro nome="Validade de">
            <Selecao
              value={recorte.validadeDe}
              opcoes={{ ca: 'CA de EPI', lotes: 'Lotes' }}
              aoEscolher={validadeDe => mudar({ validadeDe })}
            />
          </CampoDeFiltro>
          <CampoDeFiltro nome="Vencimento">
            <Selecao
              value={recorte.janelaValidade}
              opcoes={JANELAS_EM_ORDEM}
              aoEscolher={janelaValidade => mudar({ janelaValidade })}
            />
          </CampoDeFiltro>
        </>
      )}
      {relatorio.id === 'por-usuario' && (
        <CampoDeFiltro nome="Mostrar">
          <Selecao
            value={recorte.visao}
            opcoes={{ resumo: 'Totais por usuário', documentos: 'Cada documento' }}
            aoEscolher={visao => mudar({ visao })}
          />
        </CampoDeFiltro>
      )}
      {relatorio.id === 'posicao' &&
        caixa('Incluir itens zerados', recorte.incluirZerados, incluirZerados => mudar({ incluirZerados }))}
      {tem('soComprar') && caixa('Só o que precisa comprar', recorte.soComprar, soComprar => mudar({ soComprar }))}
      {relatorio.id === 'consumo' &&
        recorte.agrupar !== 'item' &&
        caixa('Detalhar por item', recorte.detalhar, detalhar => mudar({ detalhar }))}
      {tem('soAtrasados') && (
        <>
          {caixa('Só atrasados', recorte.soAtrasados, soAtrasados => mudar({ soAtrasados }))}
          {caixa('Incluir consumo', recorte.incluirConsumo, incluirConsumo => mudar({ incluirConsumo }))}
        </>
      )}
    </FiltrosDaLista>
  )
}
