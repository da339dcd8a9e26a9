/*
 * Draws the collaborators page: it reads the records, narrows and orders them by the state its
 * caller owns, and hands the result to the frame and to the list. Search text, filters, order,
 * layout, selection and scroll come in through `estado` and go back as partial changes through
 * `mudar`; what is kept here is which dialog is open. The user's rights are worked out near the
 * start and decide which callbacks exist, a missing right turning its callback into null. Bulk
 * actions, the conclusion of an exit and the results of the dialogs go through one hook, so
 * failure and progress have one place on the page.
 */
import { Banknote, FileSpreadsheet, UserPlus, Users, X } from 'lucide-react'
import { lazy, type ReactNode, Suspense, useMemo, useState } from 'react'
import { quantidadeComNome } from '@/data/calendario/textos'
import { useHoje } from '@/data/calendario/useHoje'
import { alternarNoConjunto } from '@/data/empresa/alternar'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { type AcaoDoMenu, MenuDeAcoes } from '@/data/ui/janelas/MenuDeAcoes'
import { useDigitando } from '@/data/ui/listas/useDigitando'
import { Botao, BotaoIcone } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { atorPode } from '@/sessao/permissoes/ator'
import { podeAbrir } from '@/sessao/permissoes/decidir'
import { useNavegar } from '@/shell/inicio/navegar'
import { direitosNaFicha } from '../ficha/direitos'
import { useParametrosDP } from '../parametros'
import { podeTirarFichas } from '../saida/direitos'
import { ExcluirFichaModal } from '../saida/ExcluirFichaModal'
import { avisoDeFreelancersOcultos } from '../vinculo'
import type { AcaoEmMassa } from './acoesEmMassa'
import { BarraDaSelecao } from './BarraDaSelecao'
import type { AcoesDaLista } from './CartaoDaPessoa'
import { ChipsDeSituacao } from './ChipsDeSituacao'
import { alternarVisiveis, type EstadoDaLista, type MudarLista } from './estadoDaLista'
import { FiltrosDePessoas } from './FiltrosDePessoas'
import { SEM_FILTRO } from './filtrarPessoas'
import { JanelaDeSalarios } from './JanelaDeSalarios'
import { MolduraDaLista } from './MolduraDaLista'
import { PessoasNaTela } from './PessoasNaTela'
import { contarChips, type PessoaDaLista } from './pessoasDaLista'
import { useAcoesDaLista } from './useAcoesDaLista'
import { useListaFiltrada } from './useListaFiltrada'
import { useRegistrosDaLista } from './useRegistrosDaLista'
import { useVoltaAoLugar } from './useVoltaAoLugar'

/**
 * The camera dialog's code is loaded when it is first rendered, that is, once somebody is put in
 * `naCamera`. `lazy` expects a default export and this module exports by name, so the name is
 * handed over as `default`.
 */
const FaceCaptureModal = lazy(async () => ({
  default: (await import('@/ponto/rosto/cadastro/FaceCaptureModal')).FaceCaptureModal,
}))

/**
 * With `ehOQuadro` true, the four rights over people's records are false whatever the user's
 * permissions; `importar` alone ignores it, since it asks about opening another page. A null
 * `ator` gives false for registering and editing without calling `atorPode`.
 */
function useDireitosNaLista(ehOQuadro: boolean) {
  const { ator, role, permissoes, isSuperAdmin } = useAuth()
  return {
    emMassa: !ehOQuadro && podeTirarFichas(ator),
    cadastrar: !ehOQuadro && ator !== null && atorPode(ator, 'inserir'),
    editar: !ehOQuadro && ator !== null && atorPode(ator, 'editar'),
    rosto: !ehOQuadro && direitosNaFicha(ator, false).foto,
    importar: podeAbrir(role, 'importacao', permissoes, isSuperAdmin),
  }
}

/**
 * An entry exists when its condition holds: the `importar` flag, or a non-null `abrirSalarios`.
 * With neither, the result is false and React draws nothing, so no empty menu is left beside the
 * title.
 */
function MaisAcoes({ importar, abrirSalarios }: { importar: boolean; abrirSalarios: (() => void) | null }) {
  const navegar = useNavegar()
  const itens: (AcaoDoMenu | false | null)[] = [
    importar && {
      id: 'importar',
      rotulo: 'Importar planilha',
      icone: <FileSpreadsheet aria-hidden />,
      aoClicar: () => void navegar('/app/importacao'),
    },
    abrirSalarios && {
      id: 'salarios',
      rotulo: 'Salário base do cargo',
      descricao: 'Para quem está sem salário na ficha',
      icone: <Banknote aria-hidden />,
      aoClicar: abrirSalarios,
    },
  ]
  // Drops the false and null left by the `&&` above, so the length counts real entries: `importar`
  // false with `abrirSalarios` set leaves one.
  const aVista = itens.filter(item => !!item)
  return aVista.length > 0 && <MenuDeAcoes rotulo="Mais" itens={aVista} />
}

interface PropsDaVazia {
  /** Há pessoas, e nenhuma combina com os filtros. */
  filtrada: boolean
  /** Sem isto não se sabe se há alguém. */
  lida: boolean
  /**
   * Used in the filtered case, where there are people for it to bring back.
   */
  aoLimpar: () => void
  /**
   * False for those who may not register; the hint below then becomes false too, and disappears
   * with the button.
   */
  cadastrar: ReactNode
}

/**
 * Picks one of three outcomes: people exist but none matches, so it offers to clear the filters;
 * nobody exists and the reading went well, so it invites the first registration; the reading
 * failed or was refused, so it draws nothing rather than claim that the list is empty.
 */
function ListaVazia({ filtrada, lida, aoLimpar, cadastrar }: PropsDaVazia) {
  // Tested before `lida`: with people in hand, the filters explain the empty result even if there
  // is also a reading error.
  if (filtrada)
    return (
      <Vazio
        icone={<Users aria-hidden />}
        titulo="Ninguém combina com a busca e os filtros"
        acao={
          <Botao variante="secundario" onClick={aoLimpar}>
            Limpar filtros
          </Botao>
        }
      />
    )
  return (
    lida && (
      <Vazio
        icone={<Users aria-hidden />}
        titulo="Nenhum colaborador ainda"
        dica={cadastrar && 'Cadastre o primeiro, ou traga todos de uma planilha.'}
        acao={cadastrar}
      />
    )
  )
}

/**
 * Keyed by the same two names as the layout, so `ESPERA[estado.disposicao]` needs no fallback.
 * Cards wait with fewer and taller blocks, lines with more and lower ones, to stay close to the
 * shape that follows.
 */
const ESPERA = {
  cartoes: <Esqueleto linhas={6} altura="h-36" />,
  linhas: (
    <div className="lg:p-3">
      <Esqueleto linhas={12} altura="h-9" />
    </div>
  ),
}

interface PropsDaLista {
  /**
   * Belongs to the caller, which is why it can outlive this component when a record is opened.
   */
  estado: EstadoDaLista
  /**
   * Takes the fields to change, or a function of the current state when the new value depends on
   * the old one.
   */
  mudar: MudarLista
  abrirFicha: (id: string) => void
}

export function ListaDePessoas({ estado, mudar, abrirFicha }: PropsDaLista) {
  const hoje = useHoje()
  const registros = useRegistrosDaLista(hoje)
  const { pessoas, ehOQuadro, carregando, erro, semAcesso } = registros
  const pode = useDireitosNaLista(ehOQuadro)
  // The salary dialog works from `config.cargos`, so its menu entry waits for `carregadoDoBanco`,
  // and for `registros.lotacoes` as well.
  const { config, carregadoDoBanco } = useParametrosDP()
  const lista = useListaFiltrada(pessoas, estado, hoje)
  // Goes down to each person on screen: one who appears while it is true has to wait for the
  // attendance data.
  const digitando = useDigitando(estado.busca)
  const feitos = useAcoesDaLista()
  // Counted over everyone read, not over the filtered list, so choosing a chip does not change the
  // numbers shown on the chips.
  const contagem = useMemo(() => contarChips(pessoas, hoje), [pessoas, hoje])
  const fichas = useMemo(() => pessoas.map(({ ficha }) => ficha), [pessoas])
  // Holds the person and not a flag, so the dialog cannot be open without somebody to act on; null
  // unmounts it. `naCamera` follows the same rule.
  const [aExcluir, setAExcluir] = useState<PessoaDaLista | null>(null)
  const [naCamera, setNaCamera] = useState<PessoaDaLista | null>(null)
  const [comSalarios, setComSalarios] = useState(false)
  // A change to `filtro` replaces the whole field, so the handlers below spread the current one
  // first; without that, choosing a chip would lose the cargo, the setor and the posto. The chip
  // also empties `quadro`, which `filtrarPessoas` ignores while a chip is set.
  const { filtro, selecao } = estado

  // Gets the stored scroll together with a flag that turns true when loading ends: a page still
  // showing placeholders may be too short for that position.
  const { raiz, abrir } = useVoltaAoLugar({ rolagem: estado.rolagem, pronta: !carregando, mudar, abrirFicha })
  // Taken out of `feitos` so that the memo below depends on this function alone, and not on an
  // object that also carries progress and failure.
  const { concluirSaida } = feitos
  // While loading, or after an error, a total would be misleading, so the subtitle and the number
  // shown are left out instead of saying zero. The chips keep their counts if there are already
  // people in hand.
  const porContar = carregando || !!erro
  // `PessoasNaTela` is memoised and receives this object as a prop, so a new one at each render
  // would redraw the list at each key typed. `marcar` uses the function form of `mudar` for the
  // same reason: it reads the selection at the moment of the change, and `selecao` stays out of
  // the dependencies.
  const acoes = useMemo<AcoesDaLista>(
    () => ({
      abrir,
      edita: pode.editar,
      cadastrarRosto: pode.rosto ? setNaCamera : null,
      marcar: pode.emMassa ? id => mudar(atual => ({ selecao: alternarNoConjunto(atual.selecao, id) })) : null,
      excluir: pode.emMassa ? setAExcluir : null,
      concluirSaida: pode.emMassa ? concluirSaida : null,
    }),
    [pode.emMassa, pode.editar, pode.rosto, abrir, concluirSaida, mudar],
  )

  // Chosen people that the filters now hide: 5 chosen with 3 of them visible gives 2. They stay in
  // the selection, and the bulk action receives them too.
  const escondidas = selecao.size - lista.escolhidas
  async function agir(acao: AcaoEmMassa) {
    // Sends the whole selection, hidden people included, with `registros.todas` as the source of
    // the records. The selection is emptied when `agir` resolves to a truthy value; otherwise it
    // stays, and the user need not choose everybody again.
    if (await feitos.agir({ acao, selecao, escondidas, fichas: registros.todas })) mudar({ selecao: new Set() })
  }

  // False for those who may not register. The same value serves the title and the empty list.
  // 'nova' travels through the same `abrir` as the ids of records, so it is a reserved word on
  // that path.
  const botaoDeCadastrar = pode.cadastrar && (
    <Botao icone={<UserPlus aria-hidden size={16} />} onClick={() => abrir('nova')}>
      Novo colaborador
    </Botao>
  )
  return (
    <Pagina>
      <div ref={raiz} className="contents">
        <TituloDaPagina
          titulo="Colaboradores"
          subtitulo={porContar ? undefined : `${quantidadeComNome(registros.naEquipe, 'pessoa', 'pessoas')} na equipe`}
          acoes={
            <>
              <MaisAcoes
                importar={pode.importar}
                abrirSalarios={
                  pode.emMassa && carregadoDoBanco && registros.lotacoes ? () => setComSalarios(true) : null
                }
              />
              {botaoDeCadastrar}
            </>
          }
        />
        {semAcesso && <Aviso gravidade="info">{semAcesso}</Aviso>}
        {erro && <ErroComTentar mensagem={mensagemDeErro(erro, 'ler os colaboradores')} />}
        {feitos.falha && (
          <Aviso
            gravidade="impede"
            papel="alert"
            acoes={
              <BotaoIcone title="Fechar o aviso" onClick={feitos.esquecerFalha}>
                <X aria-hidden size={16} />
              </BotaoIcone>
            }
          >
            {feitos.falha}
          </Aviso>
        )}
        <ChipsDeSituacao
          contagem={porContar && !pessoas.length ? null : contagem}
          semRostos={!registros.sabeDosRostos}
          escolhido={filtro.chip}
          aoEscolher={chip => mudar({ filtro: { ...filtro, chip, quadro: '' } })}
        />
        <FiltrosDePessoas
          estado={estado}
          mudar={mudar}
          pessoas={pessoas}
          mostrando={porContar ? null : lista.visiveis.length}
          procuraPor={ehOQuadro ? 'Nome, matrícula, cargo ou posto…' : 'Nome, CPF, matrícula, cargo ou posto…'}
          aoBuscar={texto => {
            // Blank text stops at the empty string and opens nothing; otherwise the first match
            // for the text received is opened.
            const primeira = texto.trim() && lista.primeira(texto)
            if (primeira) abrir(primeira.id)
          }}
        />
        {lista.desligadas > 0 && (
          <Aviso
            gravidade="info"
            acoes={
              <Botao variante="escritorio" onClick={() => mudar({ filtro: { ...filtro, quadro: 'todos' } })}>
                Mostrar também
              </Botao>
            }
          >
            {quantidadeComNome(lista.desligadas, 'pessoa desligada combina', 'pessoas desligadas combinam')} com a
            busca.
          </Aviso>
        )}
        <div>
          <MolduraDaLista
            semNinguem={!carregando && !pessoas.length}
            selecao={
              pode.emMassa
                ? {
                    todas: lista.escolhidas > 0 && lista.escolhidas === lista.ids.length,
                    algumas: lista.escolhidas > 0,
                    // With 10 visible and 4 of them chosen, the box is partly marked and a click
                    // adds the other 6; with the 10 chosen, a click removes those 10. Asking for
                    // `escolhidas > 0` keeps 0 === 0 from ticking the box over an empty list.
                    alternar: () => mudar({ selecao: alternarVisiveis(selecao, lista.ids) }),
                  }
                : null
            }
            ordem={estado.ordem}
            aoOrdenar={ordem => mudar({ ordem, ordemEscolhida: true })}
            disposicao={estado.disposicao}
            aoDispor={disposicao => mudar({ disposicao })}
          >
            {carregando && !pessoas.length ? (
              ESPERA[estado.disposicao]
            ) : lista.visiveis.length ? (
              <PessoasNaTela
                pessoas={lista.visiveis}
                disposicao={estado.disposicao}
                selecao={selecao}
                concluindo={feitos.concluindo}
                digitando={digitando}
                hoje={hoje}
                frequencias={registros.frequencias}
                comEmpresa={registros.variasEmpresas}
                acoes={acoes}
              />
            ) : (
              <ListaVazia
                filtrada={pessoas.length > 0}
                lida={!erro && !semAcesso}
                aoLimpar={() => mudar({ busca: '', filtro: SEM_FILTRO })}
                cadastrar={botaoDeCadastrar}
              />
            )}
          </MolduraDaLista>
          {registros.freelancers > 0 && (
            <p className="pt-2 text-sm text-slate-600">{avisoDeFreelancersOcultos(registros.freelancers)}</p>
          )}
        </div>
        {selecao.size > 0 && (
          <BarraDaSelecao
            selecionadas={selecao.size}
            escondidas={escondidas}
            progresso={feitos.progresso}
            aoAgir={acao => void agir(acao)}
            aoParar={feitos.parar}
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
            // Null is what unmounts the dialog; the result goes to the page's hook, which lives on
            // after it.
            setAExcluir(null)
            feitos.avisar(resultado)
          }}
        />
      )}
      {naCamera && (
        <Suspense>
          <FaceCaptureModal
            colecao="biometria"
            pessoaId={naCamera.id}
            nome={naCamera.ficha.nome}
            foto={naCamera.ficha.fotoUrl}
            aoConcluir={() => setNaCamera(null)}
            aoFechar={() => setNaCamera(null)}
          />
        </Suspense>
      )}
      {comSalarios && (
        <JanelaDeSalarios
          fichas={fichas}
          cargos={config.cargos}
          suspeitas={registros.suspeitas}
          lotacoes={registros.lotacoes}
          aoFechar={() => setComSalarios(false)}
          aoTerminar={feitos.avisar}
        />
      )}
    </Pagina>
  )
}
