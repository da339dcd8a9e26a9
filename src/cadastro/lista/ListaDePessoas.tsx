import { Banknote, FileSpreadsheet, Plus, UserPlus, Users, X } from 'lucide-react'
import { useCallback, useDeferredValue, useEffect, useMemo, useRef, useState } from 'react'
import { useNavigate } from 'react-router'
import { hoje as diaDeHoje } from '../../data/calendario/fuso'
import { pluralizar } from '../../data/texto/basico'
import { Aviso } from '../../data/ui/avisos/Aviso'
import { useToast } from '../../data/ui/avisos/toasts'
import { ErroComTentar } from '../../data/ui/formulario/ErroComTentar'
import { MenuDeAcoes } from '../../data/ui/janelas/MenuDeAcoes'
import { pedirConfirmacao } from '../../data/ui/janelas/perguntas'
import { CaixaDeBusca } from '../../data/ui/listas/CaixaDeBusca'
import { FiltrosDaLista } from '../../data/ui/listas/filtros'
import { ListaLonga } from '../../data/ui/listas/ListaLonga'
import { opcoesDistintas, opcoesDosValores } from '../../data/ui/listas/opcoes'
import { Botao, BotaoIcone } from '../../data/ui/pagina/Botao'
import { Esqueleto } from '../../data/ui/pagina/Esqueleto'
import { Pagina, TituloDaPagina } from '../../data/ui/pagina/Pagina'
import { Vazio } from '../../data/ui/pagina/Vazio'
import { useParametrosDP } from '../../folha/parametros'
import { mensagemDeErro } from '../../shell/erros/frases'
import { useAuth } from '../../shell/inicio/contexto'
import { atorPode } from '../../shell/permissoes/ator'
import { podeAbrir } from '../../shell/permissoes/decidir'
import type { AvisoDaAcao } from '../saida/avisoDaSaida'
import { podeTirarFichas } from '../saida/direitos'
import { ExcluirFichaModal } from '../saida/ExcluirFichaModal'
import { estaAtiva } from '../situacaoDaPessoa'
import { avisoDeFreelancersOcultos } from '../vinculo'
import { type AcaoEmMassa, agirEmMassa, concluirDesligamento } from './acoesEmMassa'
import { BarraDaSelecao } from './BarraDaSelecao'
import { CabecalhoDaLista, ChipsDeSituacao } from './CabecalhoDaLista'
import { type AcoesDaLista, CartaoDaPessoa, LinhaDaPessoa } from './CartaoDaPessoa'
import { alternar, alternarVisiveis, type EstadoDaLista, type MudarLista } from './estadoDaLista'
import { buscarPessoas, type FiltroDaLista, filtrarPessoas, ordenarPessoas, SEM_FILTRO } from './filtrarPessoas'
import { JanelaDeSalarios } from './JanelaDeSalarios'
import { contarChips, type PessoaDaLista } from './pessoasDaLista'
import { useRegistrosDaLista } from './useRegistrosDaLista'

const QUADROS = [
  { id: 'desligados', nome: 'Desligados' },
  { id: 'todos', nome: 'Todos' },
]
const TOMAR_ATENCAO_COM = 5

function useListaFiltrada(pessoas: readonly PessoaDaLista[], estado: EstadoDaLista, hoje: string) {
  const { filtro, ordem, ordemEscolhida } = estado
  const busca = useDeferredValue(estado.busca)
  const ordenadas = useMemo(() => ordenarPessoas(pessoas, ordem), [pessoas, ordem])
  const filtradas = useMemo(() => filtrarPessoas(ordenadas, filtro, hoje), [ordenadas, filtro, hoje])
  const visiveis = useMemo(() => buscarPessoas(filtradas, busca, ordemEscolhida), [filtradas, busca, ordemEscolhida])
  // Quem procura alguém pelo nome pode não saber que já saiu.
  const desligadas = useMemo(() => {
    if (!busca.trim() || filtro.quadro || filtro.chip || visiveis.length >= TOMAR_ATENCAO_COM) return 0
    return buscarPessoas(filtrarPessoas(ordenadas, { ...filtro, quadro: 'desligados' }, hoje), busca, false).length
  }, [ordenadas, filtro, busca, visiveis, hoje])
  return { visiveis, desligadas }
}

interface PropsDaLista {
  estado: EstadoDaLista
  mudar: MudarLista
  abrirFicha: (id: string) => void
}

export function ListaDePessoas({ estado, mudar, abrirFicha }: PropsDaLista) {
  const hoje = diaDeHoje()
  const { ator, role, permissoes, isSuperAdmin } = useAuth()
  const irPara = useNavigate()
  const notify = useToast()
  const registros = useRegistrosDaLista(hoje)
  const { pessoas, ehOQuadro, loading, error, semAcesso } = registros
  const { config, carregadoDoBanco } = useParametrosDP()
  const { visiveis, desligadas } = useListaFiltrada(pessoas, estado, hoje)
  const contagem = useMemo(() => contarChips(pessoas, hoje), [pessoas, hoje])
  const fichas = useMemo(() => pessoas.map(({ ficha }) => ficha), [pessoas])
  const [aExcluir, setAExcluir] = useState<PessoaDaLista | null>(null)
  const [comSalarios, setComSalarios] = useState(false)
  const [concluindo, setConcluindo] = useState('')
  const [progresso, setProgresso] = useState('')
  const [aviso, setAviso] = useState('')
  const parar = useRef(false)
  const raiz = useRef<HTMLDivElement>(null)

  const { filtro, selecao } = estado
  const mudarFiltro = (mudanca: Partial<FiltroDaLista>) => mudar({ filtro: { ...filtro, ...mudanca } })
  const emMassa = !ehOQuadro && podeTirarFichas(ator)
  const podeCadastrar = !ehOQuadro && ator !== null && atorPode(ator, 'inserir')
  const podeImportar = podeAbrir(role, 'importacao', permissoes, isSuperAdmin)

  /** O que deu errado leva tempo para ler e resolver: fica na página até alguém fechar. */
  const avisar = useCallback(
    ({ texto, tipo }: AvisoDaAcao) => {
      if (tipo === 'success') notify(texto)
      setAviso(tipo === 'error' ? texto : '')
    },
    [notify],
  )

  const rolagem = useRef(estado.rolagem)
  useEffect(() => {
    const area = raiz.current?.closest('main')
    if (area && !loading) area.scrollTop = rolagem.current
  }, [loading])

  const abrir = useCallback(
    (id: string) => {
      mudar({ rolagem: raiz.current?.closest('main')?.scrollTop ?? 0 })
      abrirFicha(id)
    },
    [mudar, abrirFicha],
  )
  const concluirSaida = useCallback(
    async ({ id, ficha }: PessoaDaLista) => {
      setConcluindo(id)
      avisar(await concluirDesligamento(ficha))
      setConcluindo('')
    },
    [avisar],
  )
  const acoes = useMemo<AcoesDaLista>(
    () => ({
      abrir: ehOQuadro ? null : abrir,
      marcar: emMassa ? id => mudar(atual => ({ selecao: alternar(atual.selecao, id) })) : null,
      excluir: emMassa ? setAExcluir : null,
      concluirSaida: emMassa ? concluirSaida : null,
    }),
    [ehOQuadro, emMassa, abrir, concluirSaida, mudar],
  )

  async function agir(acao: AcaoEmMassa) {
    const porId = new Map(fichas.map(ficha => [ficha.id, ficha]))
    // Quem já saiu fica com o dia em que saiu.
    const ids = [...selecao].filter(id => acao === 'excluir' || estaAtiva(porId.get(id) ?? {}))
    const jaSairam = selecao.size - ids.length
    const confirmou = await pedirConfirmacao({
      titulo: acao === 'excluir' ? `Excluir ${ids.length} ficha(s)?` : `Desligar ${ids.length} pessoa(s) hoje?`,
      tom: 'perigo',
      mensagem:
        acao === 'excluir'
          ? 'Só somem as fichas que nunca foram usadas. As que têm histórico ficam, e a lista diz quais são.'
          : 'O último dia trabalhado de cada uma será hoje. Elas saem dos postos, das rondas e do relógio; o histórico fica.',
      detalhes: [
        { rotulo: 'Selecionadas', valor: selecao.size },
        ...(escondidas ? [{ rotulo: 'Fora do filtro de agora', valor: escondidas }] : []),
        ...(jaSairam ? [{ rotulo: 'Já desligadas, ficam como estão', valor: jaSairam }] : []),
      ],
      confirmar: acao === 'excluir' ? 'Excluir' : 'Desligar',
    })
    if (!confirmou) return
    parar.current = false
    const nomeDe = (id: string) => porId.get(id)?.nome
    avisar(
      await agirEmMassa({ acao, ids, nomeDe, hoje: diaDeHoje(), aoAndar: setProgresso, parar: () => parar.current }),
    )
    mudar({ selecao: new Set() })
    setProgresso('')
  }

  const idsVisiveis = visiveis.map(({ id }) => id)
  const escolhidasAVista = idsVisiveis.reduce((soma, id) => soma + Number(selecao.has(id)), 0)
  const escondidas = selecao.size - escolhidasAVista
  const filtrado = estado.busca !== '' || filtro.chip !== ''
  const limpar = () => mudar({ busca: '', filtro: SEM_FILTRO })
  const Desenho = estado.disposicao === 'cartoes' ? CartaoDaPessoa : LinhaDaPessoa
  const naEquipe = pessoas.filter(({ desligada }) => !desligada).length
  const freelancers = avisoDeFreelancersOcultos(registros.freelancers)

  return (
    <Pagina>
      <div ref={raiz} className="contents">
        <TituloDaPagina
          titulo="Colaboradores"
          subtitulo={loading ? undefined : `${pluralizar(naEquipe, 'pessoa', 'pessoas')} na equipe`}
          acoes={
            <>
              {(emMassa || podeImportar) && (
                <MenuDeAcoes
                  rotulo="Mais"
                  itens={[
                    ...(podeImportar
                      ? [
                          {
                            id: 'importar',
                            rotulo: 'Importar planilha',
                            icone: <FileSpreadsheet aria-hidden />,
                            aoClicar: () => void irPara('/app/importacao'),
                          },
                        ]
                      : []),
                    ...(emMassa && carregadoDoBanco
                      ? [
                          {
                            id: 'salarios',
                            rotulo: 'Salário base do cargo',
                            descricao: 'Para quem está sem salário na ficha',
                            icone: <Banknote aria-hidden />,
                            aoClicar: () => setComSalarios(true),
                          },
                        ]
                      : []),
                  ]}
                />
              )}
              {podeCadastrar && (
                <Botao icone={<UserPlus aria-hidden size={16} />} onClick={() => abrir('nova')}>
                  Novo colaborador
                </Botao>
              )}
            </>
          }
        />
        {semAcesso && <Aviso gravidade="info">{semAcesso}</Aviso>}
        {error && <ErroComTentar mensagem={mensagemDeErro(error, 'ler os colaboradores')} />}
        {aviso && (
          <Aviso
            gravidade="impede"
            papel="alert"
            acoes={
              <BotaoIcone title="Fechar o aviso" onClick={() => setAviso('')}>
                <X aria-hidden size={16} />
              </BotaoIcone>
            }
          >
            {aviso}
          </Aviso>
        )}
        <ChipsDeSituacao
          contagem={contagem}
          escolhido={filtro.chip}
          aoEscolher={chip => mudarFiltro({ chip, quadro: '' })}
        />
        <FiltrosDaLista
          busca={
            <form
              className="flex flex-1"
              onSubmit={evento => {
                evento.preventDefault()
                const [primeira] = buscarPessoas(visiveis, estado.busca, estado.ordemEscolhida)
                if (estado.busca.trim() && primeira) acoes.abrir?.(primeira.id)
              }}
            >
              <CaixaDeBusca
                valor={estado.busca}
                onChange={busca => mudar({ busca })}
                placeholder={ehOQuadro ? 'Nome, matrícula, cargo ou posto' : 'Nome, CPF, matrícula, cargo ou posto'}
              />
            </form>
          }
          filtros={[
            {
              rotulo: 'Cargo',
              valor: filtro.cargo,
              onChange: cargo => mudarFiltro({ cargo }),
              opcoes: useMemo(() => opcoesDosValores(fichas, ({ cargo }) => cargo), [fichas]),
            },
            {
              rotulo: 'Posto',
              valor: filtro.postoId,
              onChange: postoId => mudarFiltro({ postoId }),
              opcoes: useMemo(
                () =>
                  opcoesDistintas(
                    pessoas,
                    ({ postoId }) => postoId,
                    (_, { posto }) => posto,
                  ),
                [pessoas],
              ),
            },
            {
              rotulo: 'Setor',
              valor: filtro.setor,
              onChange: setor => mudarFiltro({ setor }),
              opcoes: useMemo(() => opcoesDosValores(fichas, ({ setor }) => setor), [fichas]),
            },
            {
              rotulo: 'Mostrar',
              valor: filtro.quadro,
              onChange: quadro => mudarFiltro({ quadro: quadro as FiltroDaLista['quadro'], chip: '' }),
              opcoes: QUADROS,
              todos: 'Na equipe',
              ordenar: false,
            },
          ]}
          mostrando={loading ? undefined : visiveis.length}
          total={pessoas.length}
          nomeDoItem={['colaborador', 'colaboradores']}
          extraAtivo={filtrado}
          onLimpar={limpar}
        />
        {desligadas > 0 && (
          <Aviso
            gravidade="info"
            acoes={
              <Botao variante="escritorio" onClick={() => mudarFiltro({ quadro: 'todos' })}>
                Mostrar também
              </Botao>
            }
          >
            {pluralizar(desligadas, 'pessoa desligada combina', 'pessoas desligadas combinam')} com a busca.
          </Aviso>
        )}
        <div>
          <CabecalhoDaLista
            selecao={
              emMassa
                ? {
                    todas: visiveis.length > 0 && escolhidasAVista === visiveis.length,
                    algumas: escolhidasAVista > 0,
                    alternar: () => mudar({ selecao: alternarVisiveis(selecao, idsVisiveis) }),
                  }
                : null
            }
            ordem={estado.ordem}
            aoOrdenar={ordem => mudar({ ordem, ordemEscolhida: true })}
            disposicao={estado.disposicao}
            aoDispor={disposicao => mudar({ disposicao })}
          />
          <div className="pt-3">
            {loading && !pessoas.length ? (
              <Esqueleto linhas={6} altura="h-36" />
            ) : visiveis.length ? (
              <ListaLonga
                key={estado.disposicao}
                itens={visiveis}
                idDe={({ id }) => id}
                className={
                  estado.disposicao === 'cartoes'
                    ? 'grid items-stretch gap-3 pb-3 md:grid-cols-2 2xl:grid-cols-3'
                    : undefined
                }
                alturaDoItem={estado.disposicao === 'cartoes' ? 90 : 49}
              >
                {pessoa => (
                  <Desenho
                    pessoa={pessoa}
                    hoje={hoje}
                    marcada={selecao.has(pessoa.id)}
                    ocupada={concluindo === pessoa.id}
                    comEmpresa={registros.variasEmpresas}
                    acoes={acoes}
                  />
                )}
              </ListaLonga>
            ) : pessoas.length ? (
              <Vazio
                icone={<Users aria-hidden />}
                titulo="Ninguém combina com a busca e os filtros"
                acao={
                  <Botao variante="secundario" onClick={limpar}>
                    Limpar filtros
                  </Botao>
                }
              />
            ) : (
              !error &&
              !semAcesso && (
                <Vazio
                  icone={<Users aria-hidden />}
                  titulo="Nenhum colaborador ainda"
                  dica="Cadastre o primeiro, ou traga todos de uma planilha."
                  acao={
                    podeCadastrar && (
                      <Botao icone={<Plus aria-hidden size={16} />} onClick={() => abrir('nova')}>
                        Novo colaborador
                      </Botao>
                    )
                  }
                />
              )
            )}
          </div>
          {freelancers && <p className="pt-2 text-sm text-slate-600">{freelancers}</p>}
        </div>
        {selecao.size > 0 && (
          <BarraDaSelecao
            selecionadas={selecao.size}
            escondidas={escondidas}
            progresso={progresso}
            aoAgir={acao => void agir(acao)}
            aoParar={() => {
              parar.current = true
            }}
            aoLimpar={() => mudar({ selecao: new Set() })}
          />
        )}
      </div>
      {aExcluir && (
        <ExcluirFichaModal
          ficha={aExcluir.ficha}
          fichas={fichas}
          aoFechar={() => setAExcluir(null)}
          aoTerminar={resultado => {
            setAExcluir(null)
            avisar(resultado)
          }}
        />
      )}
      {comSalarios && (
        <JanelaDeSalarios
          fichas={fichas}
          cargos={config.cargos}
          suspeitas={registros.suspeitas}
          aoFechar={() => setComSalarios(false)}
          aoTerminar={avisar}
        />
      )}
    </Pagina>
  )
}
