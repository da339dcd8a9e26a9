/*
 * Shows the table of cargos with their CBO, base salary and convention floor, and carries its
 * edits to the database. The saved configuration and the conventions in force feed
 * useCargosDaTela, which holds the edited rows, the filters and the counts. Rows change only that
 * draft; saving, filling in CBO codes and pulling from a convention all go through
 * gravarERecomecar, which restarts the draft after a successful write. Salary filters and history
 * appear only for those allowed to see salaries.
 */
import { Download, History } from 'lucide-react'
import { useCallback, useMemo, useState } from 'react'
import { VisualizadorDeAnexo } from '@/data/arquivos/VisualizadorDeAnexo'
import { hoje } from '@/data/calendario/fuso'
import { useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { compararTexto } from '@/data/texto/basico'
import { limparDocumento } from '@/data/texto/documento'
import { useToast } from '@/data/ui/avisos/toasts'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { BarraDeSalvar } from '@/data/ui/formulario/BarraDeSalvar'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import { ListaLonga } from '@/data/ui/listas/ListaLonga'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { Botao } from '@/data/ui/pagina/Botao'
import { CabecalhoDoCartao } from '@/data/ui/pagina/Cartao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { SecaoDaPagina } from '@/data/ui/pagina/Pagina'
import { MensagemVazia } from '@/data/ui/pagina/Vazio'
import { useAuth } from '@/sessao/contexto'
import { veSalariosDosCargos } from '@/sessao/permissoes/direitos'
import { chavesDasCategorias, NOMES_DAS_CATEGORIAS } from '../cargos/categorias'
import { convencoesVigentes } from '../cargos/salariosDosCargos'
import type { ParametrosDoDp } from '../parametros'
import { useConvencoes } from '../parametros/useConvencoes'
import { AcrescentarNome } from './AcrescentarNome'
import type { LinhaDeCargo } from './edicaoDosCargos'
import { acrescentarCargo, puxarDaConvencao, salvarCargos } from './gravarCargos'
import { HistoricoDeSalarios } from './HistoricoDeSalarios'
import { COLUNAS_DOS_CARGOS, LISTA_DE_CATEGORIAS, LinhaDoCargo } from './LinhaDoCargo'
import { ocupacoesParaBuscar } from './ocupacoesParaBuscar'
import { PreencherCbos } from './PreencherCbos'
import { PuxarDaConvencao } from './PuxarDaConvencao'
import type { PropsDaParte } from './propsDaParte'
import type { FiltroDoCargo } from './situacaoDoPiso'
import { useCargosDaTela } from './useCargosDaTela'
import { useTabelaOficial } from './useTabelaOficial'

/**
 * Each key also picks its number from cargos.contagem, so a new filter needs a count of the same
 * name.
 */
const FILTROS: readonly [FiltroDoCargo, string][] = [
  ['todos', 'Todos'],
  ['semSalario', 'Sem salário'],
  ['abaixoDoPiso', 'Abaixo do piso'],
  ['semCbo', 'Sem CBO'],
  ['foraDaCota', 'Fora da cota'],
  ['inativos', 'Inativos'],
]

/** Sem os salários, todo cargo pareceria estar sem o seu. */
const DE_QUEM_VE_SALARIOS: ReadonlySet<FiltroDoCargo> = new Set(['semSalario', 'abaixoDoPiso'])

/**
 * The name doubles as the React key, so two columns cannot share one.
 */
const COLUNAS: readonly [nome: string, classe?: string][] = [
  ['Cargo'],
  ['CBO'],
  ['Salário base', 'text-right'],
  ['Piso da convenção'],
  ['Categoria sindical'],
  ['Cota', 'text-center'],
  ['Ativo', 'text-center'],
]

/** As convenções em vigor: a daqui primeiro, e só elas para conferir pisos. */
function useConvencoesDaqui({ localPadrao }: ParametrosDoDp) {
  const { convencoes, carregando, erro } = useConvencoes()
  const { data: empresas } = useCollection('empresas')
  return useMemo(() => {
    // Punctuation is removed from each CNPJ so that differently written numbers compare equal.
    const cnpjs = new Set(empresas.map(({ cnpj }) => limparDocumento(cnpj)))
    // The states come from the default place and from the addresses of the companies; missing ones
    // are dropped, so the set may be empty.
    const ufs = new Set([localPadrao?.uf, ...empresas.map(e => e.enderecoPartes?.uf)].filter(uf => !!uf))
    const vigentes = convencoesVigentes(convencoes, hoje(), cnpjs)
    // A convention without a state counts as local, and with no known state they all do. With ufs
    // holding only SP, one from SP and one without uf stay here, while one from RJ goes to outras.
    const daqui = vigentes.filter(({ uf }) => !uf || ufs.size === 0 || ufs.has(uf))
    const outras = vigentes.filter(convencao => !daqui.includes(convencao))
    const porNome = (a: { nome: string }, b: { nome: string }) => compararTexto(a.nome, b.nome)
    // sort works in place, so daqui is returned in name order too. Both arrays were created by
    // filter, so the shared list of conventions keeps its own order.
    return { daqui, todas: [...daqui.sort(porNome), ...outras.sort(porNome)], carregando, erro }
  }, [convencoes, carregando, erro, empresas, localPadrao?.uf])
}

/**
 * The table waits for carregadoDoBanco, because editing on top of a configuration not yet read
 * could save a list without the existing cargos.
 */
export function CargosESalarios({ parametros, podeGravar }: PropsDaParte) {
  const { config, carregadoDoBanco, erro } = parametros
  const notify = useToast()
  const { uid, profile, user, ator } = useAuth()
  // An actor not yet known counts as one who cannot see salaries, so nothing salary-related
  // flashes up before the permissions arrive.
  const comSalarios = ator !== null && veSalariosDosCargos(ator)
  const convencoes = useConvencoesDaqui(config)
  const tabela = useTabelaOficial()
  const ocupacoes = useMemo(() => ocupacoesParaBuscar(tabela), [tabela])
  // Um piso puxado de outro estado continua a ser o piso do cargo.
  const comPiso = useMemo(() => {
    // Collects the conventions the saved cargos came from. If a cargo was pulled from an RJ
    // convention and the companies are in SP, that convention still joins the local ones when
    // floors are compared.
    const deOrigem = new Set(config.cargos.map(({ origem }) => origem?.convencaoId))
    return convencoes.todas.filter(c => convencoes.daqui.includes(c) || deOrigem.has(c.id))
  }, [convencoes, config.cargos])
  const cargos = useCargosDaTela(config.cargos, comPiso)
  // Sem elas, nenhum cargo estaria abaixo do piso.
  const semPisos = convencoes.carregando || !!convencoes.erro
  // The people are needed only for saving, so the collection is not read until there is an unsaved
  // change. Before that the hook still runs, as React requires, but with semColecao.
  const pessoas = useCollection(cargos.mudou ? 'funcionarios_quadro' : semColecao)

  // A single value for both windows means they can never be open together.
  const [janela, setJanela] = useState<'convencao' | 'historico' | null>(null)
  const [pdf, setPdf] = useState<string | null>(null)
  const { gravar, gravando: salvando } = useGravacao()
  // Keeps the same function between renders, so the rows do not receive a new prop each time.
  const verPdf = useCallback((url: string) => setPdf(url), [])

  // Identifies who saves; the e-mail stands in when the profile has no name, and both fall back to
  // empty text.
  const quem = { uid: uid ?? '', nome: profile?.nome || user?.email || '' }
  // The shared context for the writing functions, rebuilt on each render so that they receive the
  // current parameters and people.
  const tela = { parametros, pessoas, quem, notify }

  /** O que se faz já diz o que houve. */
  async function gravarERecomecar(fazer: () => Promise<boolean>): Promise<boolean> {
    // A true from fazer becomes empty text and a false becomes null, which is how gravar is told
    // that nothing was written.
    const gravou = await gravar(async () => ((await fazer()) ? '' : null), 'gravar os cargos')
    // The draft restarts only after a write that worked; on failure or refusal the edits stay on
    // screen to be tried again.
    if (gravou) cargos.recomecar()
    return gravou
  }

  function acrescentar(nome: string): boolean {
    // Compared with the rows on screen, not just the saved ones, so a cargo added a moment ago and
    // not yet saved also counts as repeated.
    const cargo = acrescentarCargo(
      nome,
      cargos.linhas.map(linha => linha.cargo),
    )
    // There are three outcomes: nothing, an object with repetido, or the new cargo. Only the last
    // returns true and clears the field; the other two leave the text there to be corrected.
    if (!cargo) return false
    const repetido = 'repetido' in cargo
    if (repetido) notify(`Já existe o cargo "${cargo.repetido}".`, 'error')
    else cargos.acrescentar(cargo)
    return !repetido
  }

  // Builds the rows to save without touching the draft. It starts from the rows on screen, so
  // applying codes also saves whatever other edits are pending.
  const comCodigos = (codigos: ReadonlyMap<string, string>): LinhaDeCargo[] =>
    cargos.linhas.map(linha => {
      const cbo = codigos.get(linha.id)
      // A row without a new code is returned as it was, keeping the CBO it already had.
      return cbo ? { ...linha, cargo: { ...linha.cargo, cbo } } : linha
    })

  // Suggestions for the category field: the known names first, then those already written in saved
  // cargos. The Set removes repeats after trimming, so " Vigilantes " and "Vigilantes" count once,
  // and filter drops the empty text of cargos without a category.
  const categorias = useMemo(() => {
    const escritas = config.cargos.map(({ categoriaSindical }) => categoriaSindical?.trim() ?? '')
    return [...new Set([...chavesDasCategorias.map(chave => NOMES_DAS_CATEGORIAS[chave]), ...escritas])].filter(Boolean)
  }, [config.cargos])

  // While the conventions are loading or have failed, the below-floor count shows a dash and its
  // empty table gives no message, since a zero would claim that every salary had been checked. The
  // rows then receive null instead of a list, for the same reason.
  return (
    <SecaoDaPagina>
      <CabecalhoDoCartao
        apoio="Na ficha do colaborador o Cargo vira lista e o salário base entra sozinho ao escolher (dá para ajustar por pessoa). Os números do topo filtram a tabela."
        acoes={
          <>
            {comSalarios && (
              <Botao
                variante="secundario"
                icone={<History aria-hidden size={16} />}
                onClick={() => setJanela('historico')}
                disabled={!carregadoDoBanco}
              >
                Histórico
              </Botao>
            )}
            <Botao
              variante="secundario"
              icone={<Download aria-hidden size={16} />}
              onClick={() => setJanela('convencao')}
              disabled={!carregadoDoBanco || !podeGravar}
            >
              Puxar de uma convenção
            </Botao>
          </>
        }
      >
        Cargos e salário base
      </CabecalhoDoCartao>
      {!carregadoDoBanco && !erro && <Esqueleto linhas={10} altura="h-10" />}
      {carregadoDoBanco && (
        <div className="flex flex-col gap-4">
          <Segmentos
            rotulo="Filtrar os cargos"
            valor={cargos.filtro}
            aoMudar={filtro => cargos.filtrar({ filtro })}
            opcoes={FILTROS.filter(([valor]) => comSalarios || !DE_QUEM_VE_SALARIOS.has(valor)).map(
              ([valor, nome]) => ({
                id: valor,
                titulo: valor === 'todos' ? `${cargos.contagem.ativos} ativo(s)` : undefined,
                nome: (
                  <>
                    {nome}{' '}
                    <span className="font-normal tabular-nums opacity-80">
                      {semPisos && valor === 'abaixoDoPiso' ? '—' : cargos.contagem[valor]}
                    </span>
                  </>
                ),
              }),
            )}
          />
          {comSalarios && convencoes.erro && (
            <ErroComTentar mensagem={`Os pisos não se conferem sem as convenções. ${convencoes.erro}`} />
          )}
          <PreencherCbos
            linhas={cargos.linhas}
            salvando={salvando}
            podeGravar={podeGravar}
            aplicar={codigos => gravarERecomecar(() => salvarCargos(tela, comCodigos(codigos)))}
          />
          <div className="flex flex-wrap gap-x-4 gap-y-2">
            <CaixaDeBusca
              valor={cargos.busca}
              aoMudar={busca => cargos.filtrar({ busca })}
              placeholder="Buscar cargo ou CBO…"
            />
            <AcrescentarNome
              rotulo="Novo cargo"
              maximo={100}
              podeGravar={podeGravar}
              acrescentar={acrescentar}
              className="min-w-64 flex-1"
            />
          </div>
          <datalist id={LISTA_DE_CATEGORIAS}>
            {categorias.map(nome => (
              <option key={nome} value={nome} />
            ))}
          </datalist>
          <div className="@container">
            <div
              aria-hidden
              className={`hidden border-b border-slate-200 pb-2 text-xs font-semibold text-slate-600 ${COLUNAS_DOS_CARGOS}`}
            >
              {COLUNAS.map(([nome, classe]) => (
                <span key={nome} className={classe}>
                  {nome}
                </span>
              ))}
            </div>
            <ListaLonga
              itens={cargos.visiveis}
              idDe={linha => linha.id}
              alturaDoItem={60}
              className="flex flex-col gap-3 pb-3 @4xl:gap-0 @4xl:pb-0"
            >
              {linha => (
                <LinhaDoCargo
                  linha={linha}
                  convencoes={semPisos ? null : comPiso}
                  tabela={tabela}
                  ocupacoes={ocupacoes}
                  comSalarios={comSalarios}
                  podeGravar={podeGravar}
                  mudar={cargos.mudarCargo}
                  remover={cargos.removerCargo}
                  verPdf={verPdf}
                />
              )}
            </ListaLonga>
            {cargos.visiveis.length === 0 && !(semPisos && cargos.filtro === 'abaixoDoPiso') && (
              <MensagemVazia
                aoLimpar={cargos.busca ? () => cargos.filtrar({ busca: '' }) : undefined}
                message={
                  cargos.linhas.length === 0
                    ? 'Nenhum cargo ainda. Escreva o primeiro em “Novo cargo” ou puxe a tabela de uma convenção.'
                    : 'Nenhum cargo com esta busca e este filtro.'
                }
              />
            )}
          </div>
          {tabela && !tabela.inteira && (
            <p className="text-xs text-slate-600">
              Os sinônimos da CBO não estão carregados: a busca acha a ocupação só pelo título oficial. Quem cuida do
              servidor pode carregá-los.
            </p>
          )}
          <BarraDeSalvar
            rotulo="Salvar cargos"
            mudou={cargos.mudou}
            salvando={salvando}
            podeGravar={podeGravar}
            aoSalvar={() => gravarERecomecar(() => salvarCargos(tela, cargos.linhas))}
            aoDescartar={cargos.recomecar}
          />
        </div>
      )}
      {janela === 'convencao' && (
        <PuxarDaConvencao
          convencoes={convencoes.todas}
          carregando={convencoes.carregando}
          erro={convencoes.erro}
          linhas={cargos.linhas}
          salvando={salvando}
          puxar={(convencao, marcadas) =>
            gravarERecomecar(() => puxarDaConvencao(tela, cargos.linhas, convencao, marcadas))
          }
          aoFechar={() => setJanela(null)}
        />
      )}
      <HistoricoDeSalarios
        historico={config.cargosHistorico ?? []}
        aberto={janela === 'historico'}
        aoFechar={() => setJanela(null)}
      />
      <VisualizadorDeAnexo url={pdf} titulo="Convenção" aoFechar={() => setPdf(null)} />
    </SecaoDaPagina>
  )
}
