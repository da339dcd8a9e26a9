/*
 * Lists what is still to be billed and lets the user pick items to issue as a batch. The page
 * component reads the data and hands it to the frame; the tab inside keeps the marks, the filters
 * and the number of rows drawn. Marked items pass through a preview before issuing, and the result
 * window follows at the end. The same screen also shows the approval queue and the items left out
 * for being older than the start of billing.
 */
import { useState } from 'react'
import { useMarcados } from '@/data/ui/listas/useMarcados'
import { Botao } from '@/data/ui/pagina/Botao'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import { Painel } from '@/data/ui/pagina/Pagina'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { comParametros } from '@/data/ui/parametrosDaUrl'
import { FilaDeAprovacoes } from '../../aprovar/FilaDeAprovacoes'
import { emitirPedidoAprovado } from '../../emitir/emitirPedidoAprovado'
import { escondidasPelaSugestao } from '../../emitir/inicioDoFaturamento'
import { quantoValem, textoDaJanela } from '../../emitir/leituraDoAFaturar'
import type { ItemAFaturar } from '../../emitir/tipos'
import { useAFaturar } from '../../emitir/useAFaturar'
import { BarraDoLote } from '../BarraDoLote'
import { LigarPrevistasAoContrato } from '../detalhe/LigarPrevistasAoContrato'
import { MolduraDoAFaturar, type PropsComLeitura } from '../MolduraDoAFaturar'
import { textoDeNadaAFaturar } from '../painel/mesDoPainel'
import { useCentral } from '../useCentral'
import { AntesDoInicio } from './AntesDoInicio'
import { FiltrosDaAba } from './FiltrosDaAba'
import { verOMesEmCurso } from './filtrosDoAFaturar'
import { LinhaDoAFaturar, porQueNaoSeEscolhe } from './LinhaDoAFaturar'
import { PreviaDoLote } from './PreviaDoLote'
import { ResultadoDaEmissao } from './ResultadoDaEmissao'
import { SaidasDoAFaturar } from './SaidasDoAFaturar'
import { useListaAFaturar } from './useListaAFaturar'
import { useLote } from './useLote'

/**
 * With 120 visible items, 50 are drawn and the button offers 70 more; one click draws 100 and
 * leaves 20.
 */
const LINHAS_POR_VEZ = 50

/**
 * The same function that gives the reason an item can't be chosen decides here, so the batch and
 * the row can't disagree.
 */
const seEscolhe = (item: ItemAFaturar) => !porQueNaoSeEscolhe(item)

/**
 * Apart from the page component because the frame draws its children only after loading. If
 * loading starts again, this unmounts and the marks and the row count are lost.
 */
function AbaAFaturar(props: PropsComLeitura) {
  const { central, leitura } = props
  const lista = useListaAFaturar(props)
  const marcadas = useMarcados()
  const desmarcar = () => marcadas.definir([])
  // Receives desmarcar so that the batch can clear the marks held here.
  const lote = useLote(leitura, desmarcar)
  const [aVista, setAVista] = useState(LINHAS_POR_VEZ)
  const { visiveis } = lista
  // When the list is empty only because of these items, the "nothing here" box stays hidden:
  // AntesDoInicio already explains where they are.
  const escondidas = escondidasPelaSugestao(leitura.antes.itens, leitura.inicios, central.competencia)
  // Offered as a link only when there is nothing to bill at all, not when the filters are what
  // hides the rows.
  const emCurso = verOMesEmCurso(leitura.resultado.itens, central.hoje)
  // Starts from the full result, not from the visible rows, so an item marked before a filter
  // change stays in the batch and in its total. A mark whose item has left the reading, or can no
  // longer be chosen, is ignored.
  const escolhidas = leitura.resultado.itens.filter(item => marcadas.ids.has(item.chave) && seEscolhe(item))
  // Takes in the visible items not drawn yet: with 120 passing the filters and 50 on screen, the
  // ones that can be chosen among all 120 are marked.
  const escolherTodas = () => marcadas.definir(visiveis.filter(seEscolhe).map(({ chave }) => chave))

  return (
    <>
      {central.podeEditar && <LigarPrevistasAoContrato {...central} encerramentos={leitura.encerramentos} />}
      <FiltrosDaAba central={central} lista={lista} />
      <AntesDoInicio {...props} />
      {visiveis.length ? (
        <Painel>
          <div className="flex flex-wrap items-center gap-2 border-b border-slate-200 px-4 py-2">
            <p className="mr-auto text-sm font-medium text-slate-700 tabular-nums">{quantoValem(visiveis)}</p>
            {central.podeEditar && (
              <Botao variante="fantasma" onClick={escolherTodas}>
                Marcar todas
              </Botao>
            )}
            <SaidasDoAFaturar lista={lista} {...props} />
          </div>
          <ul aria-label="A faturar" className="divide-y divide-slate-100">
            {visiveis.slice(0, aVista).map(item => (
              <LinhaDoAFaturar key={item.chave} item={item} {...marcadas.marca(item.chave)} {...props} />
            ))}
          </ul>
          {visiveis.length > aVista && (
            <Botao variante="fantasma" className="w-full" onClick={() => setAVista(aVista + LINHAS_POR_VEZ)}>
              Mostrar mais ({visiveis.length - aVista})
            </Botao>
          )}
        </Painel>
      ) : (
        (lista.todas.length > 0 || !escondidas.length) && (
          <Vazio
            titulo={lista.todas.length ? 'Nenhuma linha passa nestes filtros.' : textoDeNadaAFaturar(central)}
            acao={
              !lista.todas.length &&
              emCurso && (
                <LinkDeRota to={`?${comParametros(emCurso.filtros)(new URLSearchParams(central.parametros))}`}>
                  {emCurso.texto}
                </LinkDeRota>
              )
            }
          />
        )
      )}
      <p className="text-xs text-slate-600">
        {textoDaJanela(leitura.resultado)}
        {leitura.antes.quantidade > 0 && (
          <>
            {` Fora da lista, por ser de antes do início do faturamento neste sistema: ${quantoValem(leitura.antes.itens)}. `}
            <LinkDeRota to="/app/fechamento-faturamento">Mudar o início</LinkDeRota>
          </>
        )}
      </p>
      <FilaDeAprovacoes emitirTriagem={emitirPedidoAprovado} />
      {escolhidas.length > 0 && (
        <BarraDoLote texto={`No lote: ${quantoValem(escolhidas)}`}>
          <Botao variante="fantasma" onClick={desmarcar}>
            Desmarcar
          </Botao>
          <Botao disabled={!central.podeEditar} onClick={() => lote.abrir(escolhidas)}>
            Conferir o lote
          </Botao>
        </BarraDoLote>
      )}
      {lote.previa && <PreviaDoLote previa={lote.previa} lote={lote} {...props} />}
      {lote.fim && <ResultadoDaEmissao fim={lote.fim} nomes={central.nomes} aoFechar={lote.esquecerFim} />}
    </>
  )
}

/**
 * central comes first because the reading needs its hoje and empresaId.
 */
export function AFaturarPage() {
  const central = useCentral()
  const leitura = useAFaturar(central.hoje, central.empresaId)
  return (
    <MolduraDoAFaturar aba="a-faturar" central={central} leitura={leitura}>
      <AbaAFaturar central={central} leitura={leitura} />
    </MolduraDoAFaturar>
  )
}
