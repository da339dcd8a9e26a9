/*
 * Lists the stock documents of a period and is where new ones are started. The period decides what
 * is loaded, and the filter narrows it for the table, while the cards keep counting the whole
 * period. The open document lives in the filter state, and the form for a new one in local state.
 * Recording links the two: the form closes, the new id is remembered as just recorded, and the
 * detail opens on it.
 */
import { Plus } from 'lucide-react'
import { useMemo, useState } from 'react'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Indicadores } from '@/data/ui/graficos/Indicadores'
import { type AcaoDoMenu, MenuDeAcoes } from '@/data/ui/janelas/MenuDeAcoes'
import { AntesDaLista } from '@/data/ui/listas/AntesDaLista'
import { BuscaComSugestoes } from '@/data/ui/listas/BuscaComSugestoes'
import { DataTable } from '@/data/ui/listas/DataTable'
import { FiltrosDaLista } from '@/data/ui/listas/filtros'
import { PeriodoRapido, usePeriodoRapido } from '@/data/ui/listas/PeriodoRapido'
import { useFiltrosDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { useAuth } from '@/sessao/contexto'
import { motivoDoErro } from '@/sessao/erros/frases'
import { useDocumentosDoPeriodo } from '../dados/leiturasDoAlmox'
import { podeVerValoresDoAlmox } from '../dados/podeVerValoresDoAlmox'
import type { PropsDaAbaDoAlmox } from '../pagina/abas'
import { documentoVale } from '../saldos/documentosQueValem'
import { rotuloDoTipo, TIPOS_DE_MOVIMENTO } from '../saldos/vocabulario'
import type { DocumentoDoAlmoxarifado, TipoDeMovimentoDoAlmoxarifado } from '../tiposDoMaterial'
import { colunasDosDocumentos } from './colunasDosDocumentos'
import { DetalheDoDocumento } from './DetalheDoDocumento'
import { destinosDosDocumentos, faltaAssinatura, filtrarDocumentos, SEM_FILTRO } from './filtrarDocumentos'
import { JanelaDoAlmoxarifado, podeCadastrarAlmoxarifado } from './JanelaDoAlmoxarifado'
import { NovoDocumento } from './NovoDocumento'
import { TITULOS_DO_FORMULARIO } from './titulosDoFormulario'
import { DestinosNoAparelho } from './useDestinosDoAlmoxarifado'

/**
 * Offers each type in the vocabulary's key order, with the label that rotuloDoTipo gives it.
 */
const TIPOS = Object.keys(TIPOS_DE_MOVIMENTO).map(id => ({ id, nome: rotuloDoTipo(id) }))
/**
 * The order here is the order in the menu. "saida" is left out because it has its own button on
 * wide screens and is put in front of these on a phone.
 */
const OUTROS_TIPOS = ['entrada', 'devolucao', 'transferencia', 'ajuste', 'perda'] as const

/** Os documentos do estoque: quem levou o quê, quem devolveu e o que chegou. */
export function AbaSaidas({ cadastro, gravado = '' }: PropsDaAbaDoAlmox) {
  const { ator } = useAuth()
  const [periodo, setPeriodo] = usePeriodoRapido()
  // Holds the open document's id along with the filters. visao has no select of its own; the cards
  // set it, which is why the filter bar is told about it through extraAtivo.
  const [filtro, filtrar] = useFiltrosDaTela(SEM_FILTRO)
  const { data, carregando, erro } = useDocumentosDoPeriodo(periodo)
  // The type of the document being created; null means that the form is closed.
  const [novo, setNovo] = useState<TipoDeMovimentoDoAlmoxarifado | null>(null)
  // The id of the document just recorded, compared with the open one to tell the detail that it is
  // new. gravado gives only the starting value: a later change of that prop does not alter this
  // state.
  const [recem, setRecem] = useState(gravado)
  // Separate from novo because registering an almoxarifado is not a type of movement.
  const [cadastrando, setCadastrando] = useState(false)
  const { itensPorId, locais } = cadastro
  const visiveis = useMemo(() => filtrarDocumentos(data, filtro), [data, filtro])
  // Suggestions for the search box, drawn from the whole period. Picking one writes its name into
  // busca, so it filters as typed text would.
  const destinos = useMemo(() => destinosDosDocumentos(data), [data])

  // Counts over data and not over visiveis, so the numbers on the cards do not move when a filter
  // is applied. While loading or after an error it gives a dash, since a 0 would read as a real
  // result.
  const quantos = (quais: (documento: DocumentoDoAlmoxarifado) => boolean) =>
    carregando || erro ? '—' : data.filter(quais).length
  // May be the dash instead of a number. Number('—') is NaN, and NaN > 0 is false, so the card
  // stays neutral until there is a count; 3 would turn it to "atencao".
  const semAssinatura = quantos(faltaAssinatura)
  // Returns a click handler that works as a switch: with tipo at "saida", clicking Saídas again
  // sets it to an empty string and lifts the filter. tipo and visao are separate fields, so one
  // card of each kind can be active together.
  const alternar = (campo: 'tipo' | 'visao', valor: string) => () =>
    filtrar({ [campo]: filtro[campo] === valor ? '' : valor })
  // The number leaves out documents that no longer stand; those are counted by the Estornados
  // card. The click filters by type alone, so the table can list more documents than the card
  // counts.
  const doTipo = (tipo: 'saida' | 'devolucao', rotulo: string) => ({
    rotulo,
    valor: quantos(documento => documento.tipo === tipo && documentoVale(documento)),
    ativo: filtro.tipo === tipo,
    aoClicar: alternar('tipo', tipo),
  })

  // Builds a menu entry that opens the form for the given type. "perda" closes the fixed list, and
  // it is marked as separado only for those who also get the extra entry after it.
  const criar = (tipo: TipoDeMovimentoDoAlmoxarifado): AcaoDoMenu => ({
    id: tipo,
    rotulo: TITULOS_DO_FORMULARIO[tipo].titulo,
    separado: tipo === 'perda' && podeCadastrarAlmoxarifado(ator),
    aoClicar: () => setNovo(tipo),
  })
  const saida = criar('saida')
  // map creates a new array on each render, so the push below neither piles up entries nor touches
  // OUTROS_TIPOS.
  const outros = OUTROS_TIPOS.map(criar)
  if (podeCadastrarAlmoxarifado(ator))
    outros.push({ id: 'local', rotulo: 'Novo almoxarifado', aoClicar: () => setCadastrando(true) })

  // The buttons for new documents exist in two layouts, and CSS shows one or the other by screen
  // width. In the list area an error comes first, then the skeleton while there are no rows, then
  // the table. The detail depends only on filtro.documento, so it opens even for a document that
  // the filters or the period leave out of the list.
  return (
    <>
      <DestinosNoAparelho />
      <AntesDaLista>
        <Indicadores
          itens={[
            doTipo('saida', 'Saídas'),
            doTipo('devolucao', 'Devoluções'),
            {
              rotulo: 'Sem assinatura',
              valor: semAssinatura,
              tom: Number(semAssinatura) > 0 ? 'atencao' : 'neutro',
              ativo: filtro.visao === 'sem-assinatura',
              aoClicar: alternar('visao', 'sem-assinatura'),
            },
            {
              rotulo: 'Estornados',
              valor: quantos(documento => !documentoVale(documento)),
              ativo: filtro.visao === 'estornados',
              aoClicar: alternar('visao', 'estornados'),
            },
          ]}
        />
      </AntesDaLista>
      <FiltrosDaLista
        periodo={<PeriodoRapido valor={periodo} aoMudar={setPeriodo} />}
        busca={
          <BuscaComSugestoes
            valor={filtro.busca}
            aoMudar={busca => filtrar({ busca })}
            itens={destinos}
            aoEscolher={({ nome }) => filtrar({ busca: nome })}
            placeholder="Quem, número ou item…"
            className="max-sm:min-w-0"
          />
        }
        filtros={[
          { rotulo: 'Tipo', valor: filtro.tipo, aoMudar: tipo => filtrar({ tipo }), opcoes: TIPOS, ordenar: false },
          {
            rotulo: 'Almoxarifado',
            valor: filtro.localId,
            aoMudar: localId => filtrar({ localId }),
            opcoes: locais,
          },
        ]}
        extraAtivo={filtro.visao !== ''}
        aoLimpar={() => filtrar({ ...SEM_FILTRO, documento: filtro.documento })}
        mostrando={visiveis.length}
        total={data.length}
        nomeDoItem={['documento', 'documentos']}
        acoes={
          <>
            <span className="flex items-center gap-2 max-sm:hidden">
              <MenuDeAcoes rotulo="Outros" rotuloAcessivel="Outros documentos" itens={outros} />
              <Botao icone={<Plus aria-hidden size={16} />} onClick={() => setNovo('saida')}>
                {TITULOS_DO_FORMULARIO.saida.titulo}
              </Botao>
            </span>
            {/* No celular a busca precisa da linha. */}
            <span className="sm:hidden">
              <MenuDeAcoes
                rotulo=""
                icone={<Plus aria-hidden size={16} />}
                rotuloAcessivel="Novo documento"
                variante="primario"
                itens={[saida, ...outros]}
              />
            </span>
          </>
        }
      />
      {erro ? (
        <ErroComTentar mensagem={`Não consegui ler os documentos: ${motivoDoErro(erro)}.`} />
      ) : carregando && !data.length ? (
        <Esqueleto linhas={8} altura="h-12" />
      ) : (
        <DataTable
          noEndereco
          columns={colunasDosDocumentos({
            itensPorId,
            variosLocais: locais.length > 1,
            veValores: podeVerValoresDoAlmox(ator),
          })}
          data={visiveis}
          getRowId={({ id }) => id}
          aoAbrir={({ id }) => filtrar({ documento: id })}
          classeDaLinha={({ estornadoPor }) => !!estornadoPor && 'apagado'}
          emptyMessage={
            data.length
              ? 'Nenhum documento com estes filtros.'
              : 'Nada entrou nem saiu neste período. Use "Nova saída" para entregar material.'
          }
        />
      )}
      {filtro.documento && (
        <DetalheDoDocumento
          key={filtro.documento}
          id={filtro.documento}
          recem={filtro.documento === recem}
          cadastro={cadastro}
          aoFechar={() => filtrar({ documento: '' })}
        />
      )}
      {novo && (
        <NovoDocumento
          tipo={novo}
          cadastro={cadastro}
          aoFechar={() => setNovo(null)}
          aoGravar={({ id }) => {
            setNovo(null)
            // Set before the filter opens the document, so the detail is already marked as new
            // when it first appears. Its key is the id, so a detail that was open for another
            // document is replaced, not reused.
            setRecem(id)
            // Opens the detail by id, without waiting for the list to contain the new document.
            // When the form reports that the document went to the queue, it just closes, with no
            // id to open.
            filtrar({ documento: id })
          }}
          // A fila, no alto da tela, mostra o que ficou à espera.
          aoFicarNaFila={() => setNovo(null)}
        />
      )}
      {cadastrando && <JanelaDoAlmoxarifado locais={locais} aoFechar={() => setCadastrando(false)} />}
    </>
  )
}
