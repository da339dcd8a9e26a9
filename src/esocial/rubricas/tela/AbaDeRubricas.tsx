/*
 * Draws the rubricas tab of one company, from toolbar to list to windows. Items come from
 * useTabelaDeRubricas, pass the situation filter and then the text search, and reach the screen as
 * one LinhaDaRubrica each. Toolbar actions on the table go through `confirmar` with a request
 * built in confirmacoes, while changes to picked rows open JanelaDaSituacao. The `janela` state
 * says which window is open, except for the editor of an existing rubrica, which follows the
 * `rubrica` parameter of the address.
 */
import { useState } from 'react'
import { useSearchParams } from 'react-router'
import { rotuloDaRubrica } from '@/convencoes/rubricas/rubricaDaEmpresa'
import { useToast } from '@/data/ui/avisos/toasts'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { buscarEOrdenar } from '@/data/ui/listas/busca'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import { FiltrosDaLista } from '@/data/ui/listas/filtros'
import { useFiltrosDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { useMarcados } from '@/data/ui/listas/useMarcados'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { SecaoDaPagina } from '@/data/ui/pagina/Pagina'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { mensagemDeErro } from '@/sessao/erros/frases'
import type { PropsDaAba } from '../../central/useCentral'
import { JanelaDeImportar } from '../importar/JanelaDeImportar'
import { aceitarSugestoes, gerarOsS1010, montarDoPadrao } from './confirmacoes'
import { EditorDaRubrica } from './EditorDaRubrica'
import { JanelaDaSituacao, MUDANCAS, type PedidoDeMudanca } from './JanelaDaSituacao'
import { LinhaDaRubrica } from './LinhaDaRubrica'
import { type ItemDaTabela, useTabelaDeRubricas } from './useTabelaDeRubricas'

/**
 * Each entry holds the id kept in the filter state, the label shown and the test on an item. The
 * tests may overlap, so one rubrica can show up under several filters. An active rubrica with no
 * natureza and not yet checked falls under 'sem_natureza' and not under 'a_conferir', because it
 * needs a natureza first. 'nunca_usadas' compares with `false` on purpose: a row with no usage
 * data from the previous system is unknown, not unused.
 */
const FILTROS: [valor: string, rotulo: string, (item: ItemDaTabela) => boolean][] = [
  ['sem_natureza', 'Sem natureza', item => item.semNatureza && !item.desativada],
  ['a_conferir', 'A conferir', item => !item.conferida && !item.semNatureza && !item.desativada],
  ['a_gerar', 'A enviar', item => item.aGerar],
  ['repetidas', 'Repetidas', item => !!item.repete],
  ['nunca_usadas', 'Nunca usadas', item => item.linha.usoNoSistemaAnterior?.usada === false],
  ['desativadas', 'Desativadas', item => item.desativada],
]

/**
 * Serves both as the starting state and as what the clear button writes back. An empty `situacao`
 * matches no id in FILTROS, which means no filter.
 */
const SEM_FILTROS = { busca: '', situacao: '' }

export function AbaDeRubricas({ central }: PropsDaAba) {
  const { empresa, ambiente, podeAgir, confirmar, abrirAba } = central
  const avisar = useToast()
  const [endereco] = useSearchParams()
  const { linhas, itens, carregando, erro } = useTabelaDeRubricas(central)
  const marcados = useMarcados()
  const [{ busca, situacao }, filtrar] = useFiltrosDaTela(SEM_FILTROS)
  const [selecionando, setSelecionando] = useState(false)
  // One value for the three windows, so two of them can't be open together: a string for the
  // create or import window, an object for a change of situation with its codes, null for none.
  const [janela, setJanela] = useState<'nova' | 'importar' | PedidoDeMudanca | null>(null)
  // These early returns must stay below the hooks, since React needs the same hooks in the same
  // order on every render.
  if (erro) return <ErroComTentar mensagem={mensagemDeErro(erro, 'ler as rubricas')} />
  if (carregando) return <Esqueleto linhas={6} altura="h-16" />

  // An empty or unknown situation finds no entry and falls back to a test that lets everything
  // through, so a stale value shows the full list instead of an empty one.
  const passa = FILTROS.find(([valor]) => valor === situacao)?.[2] ?? (() => true)
  // The situation filter runs first, so the search looks only at what it let through. The text
  // searched is the label made by rotuloDaRubrica.
  const visiveis = buscarEOrdenar(itens.filter(passa), busca, ({ linha }) => rotuloDaRubrica(linha), {
    manterOrdemSemBusca: true,
  })
  // Marks are crossed with the visible rows, so a bulk change can't reach a rubrica hidden by the
  // filter or the search. With five marked and two of them on screen, the buttons count and send
  // two codes; the other three marks stay stored and count again when their rows return.
  const escolhidos = visiveis.map(({ codigo }) => codigo).filter(codigo => marcados.ids.has(codigo))
  // Looked up in the full table rather than in the visible rows, so an address with `rubrica`
  // opens the editor whatever the filters are. A code that isn't in the table gives undefined and
  // no editor opens.
  const aberta = linhas.find(({ codigo }) => codigo === endereco.get('rubrica'))
  // This count and the next one come from the whole table, so the two toolbar buttons act on the
  // same rubricas whatever filter is on.
  const certas = itens.filter(({ sugestao }) => sugestao?.confianca === 'alta')
  const aGerar = itens.filter(item => item.aGerar)
  // Returns a click handler, so the confirmation is built at the moment of the click with the
  // items of that render. Success text ends up in a toast. montarDoPadrao receives an empty list
  // because it doesn't read the items.
  const pedir = (oQue: typeof gerarOsS1010, quais: ItemDaTabela[]) => () =>
    confirmar(oQue(central, quais, frase => avisar(frase, 'success')))
  const fechar = () => setJanela(null)

  return (
    <>
      {podeAgir && (
        <div className="flex flex-wrap gap-2">
          {aGerar.length > 0 && (
            <Botao disabled={ambiente === 'desligado'} onClick={pedir(gerarOsS1010, aGerar)}>
              Gerar os S-1010 ({aGerar.length})
            </Botao>
          )}
          {certas.length > 0 && (
            <Botao variante="secundario" onClick={pedir(aceitarSugestoes, certas)}>
              Aceitar as de confiança alta ({certas.length})
            </Botao>
          )}
          <Botao variante="secundario" onClick={() => setJanela('nova')}>
            Nova rubrica
          </Botao>
          <Botao variante="secundario" onClick={() => setJanela('importar')}>
            Importar
          </Botao>
          <Botao variante="secundario" onClick={pedir(montarDoPadrao, [])}>
            Montar a partir do padrão
          </Botao>
          <Botao variante="secundario" aria-pressed={selecionando} onClick={() => setSelecionando(!selecionando)}>
            Selecionar
          </Botao>
        </div>
      )}
      <FiltrosDaLista
        busca={
          <CaixaDeBusca valor={busca} aoMudar={texto => filtrar({ busca: texto })} placeholder="Código ou nome…" />
        }
        filtros={[
          {
            rotulo: 'Situação',
            valor: situacao,
            opcoes: FILTROS.map(([id, nome]) => ({ id, nome })),
            aoMudar: (nova: string) => filtrar({ situacao: nova }),
          },
        ]}
        mostrando={visiveis.length}
        total={itens.length}
        nomeDoItem={['rubrica', 'rubricas']}
        aoLimpar={() => filtrar(SEM_FILTROS)}
      />
      {selecionando && (
        <div className="flex flex-wrap gap-2">
          <Botao
            variante="secundario"
            onClick={() => marcados.definir(escolhidos.length ? [] : visiveis.map(({ codigo }) => codigo))}
          >
            {escolhidos.length ? `Desmarcar (${escolhidos.length})` : 'Marcar todas'}
          </Botao>
          {(Object.keys(MUDANCAS) as PedidoDeMudanca['mudanca'][]).map(mudanca => (
            <Botao
              key={mudanca}
              variante="secundario"
              disabled={!escolhidos.length}
              onClick={() => setJanela({ mudanca, codigos: escolhidos })}
            >
              {MUDANCAS[mudanca].botao}
            </Botao>
          ))}
        </div>
      )}
      <SecaoDaPagina>
        {!visiveis.length && (
          <Vazio
            titulo={itens.length ? 'Nenhuma rubrica com essa busca' : 'Esta empresa ainda não tem rubricas'}
            dica={itens.length ? undefined : 'Monte a partir do padrão, ou importe a tabela do sistema anterior.'}
          />
        )}
        <ul className="divide-y divide-slate-100">
          {visiveis.map(item => (
            <LinhaDaRubrica
              key={item.linha.id}
              item={item}
              podeEditar={podeAgir}
              marca={selecionando ? marcados.marca(item.codigo) : undefined}
              abrir={() => abrirAba('rubricas', { rubrica: item.codigo })}
              mudarSituacao={() =>
                setJanela({ mudanca: item.desativada ? 'reativar' : 'desativar', codigos: [item.codigo] })
              }
            />
          ))}
        </ul>
      </SecaoDaPagina>
      {aberta && (
        <EditorDaRubrica
          key={aberta.id}
          empresa={empresa}
          linha={aberta}
          podeEditar={podeAgir}
          aoFechar={() => abrirAba('rubricas')}
        />
      )}
      {janela === 'nova' && <EditorDaRubrica empresa={empresa} podeEditar aoFechar={fechar} />}
      {janela === 'importar' && <JanelaDeImportar empresa={empresa} tabela={linhas} aoFechar={fechar} />}
      {janela && typeof janela === 'object' && (
        <JanelaDaSituacao {...janela} empresaId={empresa.id} aoFechar={fechar} />
      )}
    </>
  )
}
