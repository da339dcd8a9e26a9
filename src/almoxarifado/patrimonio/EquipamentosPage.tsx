/*
 * Puts together the patrimônio page: one `useAcervo` reading feeds the tabs, the drawers and the
 * windows. The tab, the open bem and the open posto live in the address, while registering,
 * moving, labelling and adjusting rules are local state. Children only report what was asked
 * through callbacks; the page then changes the address or the state, and the matching panel
 * appears. Permissions are settled here too, by passing a callback or leaving it undefined.
 */
import { type ReactNode, useMemo, useState } from 'react'
import { estadoDasLeituras, oQueFaltaLer } from '@/data/leituras/estado'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import type { AcaoDoMenu } from '@/data/ui/janelas/MenuDeAcoes'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { comParametros, useParametrosDaUrl } from '@/data/ui/parametrosDaUrl'
import { Pendencias } from '@/data/ui/pessoas/Pendencias'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { temPapel } from '@/sessao/permissoes/ator'
import { podeAbrir } from '@/sessao/permissoes/decidir'
import { useNavegar } from '@/shell/inicio/navegar'
import { comQuemSaiu, type FiltrosDoPatrimonio } from '../bens/filtrarAtivos'
import { cadastraBens } from '../bens/quemGravaBens'
import { type BensNovos, JanelaDoBem } from '../cadastrar/bem/JanelaDoBem'
import { FilaDaAssistencia } from '../consertar/FilaDaAssistencia'
import { JanelaDeEtiquetasDeBens } from '../etiquetar/JanelaDeEtiquetasDeBens'
import { GavetaDoPosto } from '../postos/GavetaDoPosto'
import { PostosComBens } from '../postos/PostosComBens'
import type { Ativo } from '../tipos'
import { BoasVindasDoAcervo } from './BoasVindasDoAcervo'
import { copiaParaOutroBem } from './ficha/eventoNaTela'
import { FichaDoBem } from './ficha/FichaDoBem'
import { enderecoDaLista } from './filtrosNoEndereco'
import { indicadoresDoAcervo } from './indicadoresDoAcervo'
import { JanelaRostoEFoto } from './JanelaRostoEFoto'
import { ListaDoAcervo } from './ListaDoAcervo'
import { MoverJuntos } from './MoverJuntos'
import { PainelDoAcervo } from './PainelDoAcervo'
import { GRUPOS_DAS_PENDENCIAS, pendenciasDoAcervo } from './pendenciasDoAcervo'
import { gravarRegras, type RegrasDoPatrimonio } from './regrasDoPatrimonio'
import { type BemSemEndereco, bensSemEndereco } from './semEndereco'
import { useAcervo } from './useAcervo'
import { useContratosEncerrados } from './useContratosEncerrados'

/**
 * The order is that of the segments on screen. `Aba` is derived from this list, so a name added
 * here must also get its entry in `conteudo` and `rotulos`, or the types fail.
 */
const ABAS = ['bens', 'pendencias', 'painel', 'postos', 'assistencia'] as const
type Aba = (typeof ABAS)[number]

export function EquipamentosPage() {
  const { ator, role, permissoes, isSuperAdmin } = useAuth()
  const navegar = useNavegar()
  const [parametros, trocar] = useParametrosDaUrl()
  const acervo = useAcervo()
  const { ativos, postos, catalogo, quemTemBens, postoPorId, config } = acervo
  const { ctx, pessoasDesligadas } = catalogo
  const { encerrados, ...contratos } = useContratosEncerrados(acervo)
  // The pendências rest on two readings, who holds the bens and the ended contracts, so their
  // loading and error states are joined here and kept apart from those of the acervo.
  const paraAsPendencias = estadoDasLeituras(acervo.quemTem, contratos)
  // Null means the window is closed. `{ bem: null }` opens it for a new bem, a filled `bem` opens
  // it on that one, and `copiaDe` gives a new one its starting data.
  const [cadastro, setCadastro] = useState<{ bem: Ativo | null; copiaDe?: Ativo } | null>(null)
  // Set when the registration window reports new bens, and kept until the labels window closes.
  const [novos, setNovos] = useState<BensNovos | null>(null)
  // Null keeps the window closed; the same holds for `aEtiquetar` below.
  const [aMover, setAMover] = useState<readonly Ativo[] | null>(null)
  const [aEtiquetar, setAEtiquetar] = useState<readonly Ativo[] | null>(null)
  const [ajustando, setAjustando] = useState(false)
  const { gravar, gravando } = useGravacao()
  const indicadores = useMemo(() => indicadoresDoAcervo(ativos, ctx), [ativos, ctx])

  // A missing or unknown name in the address falls back to 'bens', so `conteudo[aba]` has a
  // function to call.
  const aba: Aba = ABAS.find(nome => nome === parametros.get('aba')) ?? 'bens'
  const bemAberto = parametros.get('bem')
  // An id that matches no posto gives undefined and no drawer opens. `bemAberto`, by contrast,
  // stays a bare id, and `FichaDoBem` receives it unresolved together with the acervo.
  const postoAberto = postoPorId.get(parametros.get('posto') ?? '')
  // Also used to close: an empty id fails the `bemAberto &&` test in the render. `abrirPosto`
  // closes its drawer in the same way.
  const abrirBem = (bem: string) => trocar(comParametros({ bem }))
  const abrirPosto = (posto: string) => trocar(comParametros({ posto }))
  const abre = (tela: string) => podeAbrir(role, tela, permissoes, isSuperAdmin)
  const mostrarLista = (filtro: FiltrosDoPatrimonio, titulo: string) => trocar(enderecoDaLista(filtro, titulo))

  const pendencias = useMemo(() => {
    // The set holds the bem objects themselves, not their ids, so `has` matches only if the ended
    // contracts and `bensSemEndereco` refer to the same objects. Rebuilding the bens in one of the
    // two places would make a bem appear under two pendências.
    const aRecolher = new Set(encerrados.flatMap(({ postos: seus }) => seus.flatMap(({ bens }) => bens)))
    const semEndereco = bensSemEndereco(ativos, quemTemBens)
    // Os que se têm de recolher, e os de quem já saiu, já têm a pendência deles.
    const soAqui = ({ ativo }: BemSemEndereco) => !aRecolher.has(ativo) && !comQuemSaiu(ativo, { pessoasDesligadas })
    return { encerrados, semEndereco: semEndereco.filter(soAqui) }
  }, [encerrados, ativos, quemTemBens, pessoasDesligadas])
  // `irPara` is passed only if this person can open 'auditoria-posto'; otherwise it is undefined.
  const itens = pendenciasDoAcervo(indicadores, pendencias.encerrados, pendencias.semEndereco, {
    mostrarLista,
    abrirPosto,
    abrirFicha: abrirBem,
    irPara: abre('auditoria-posto') ? rota => void navegar(rota) : undefined,
  })

  // The open ficha is closed before the registration window opens with the copy. `bem` stays null
  // because the copy is the start of another bem, not an edit of this one.
  function duplicarBem(ativo: Ativo) {
    abrirBem('')
    setCadastro({ bem: null, copiaDe: copiaParaOutroBem(ativo) })
  }
  // Os que acabaram de entrar chegam à lista aos poucos: as etiquetas esperam por todos.
  const recem = novos?.imprimirEtiquetas ? ativos.filter(({ id }) => novos.ids.includes(id)) : []
  // Labels asked for by hand come before those of new bens. With three new ids, two arrived give
  // null and the window waits; the third makes the lengths equal and it opens. If printing was not
  // requested, `recem` is empty and does not match the ids; should there be no ids either, the
  // length test in the render keeps the window closed.
  const etiquetas = aEtiquetar ?? (novos && recem.length === novos.ids.length ? recem : null)

  // Takes the rules as they were on opening and as they are now, and hands both to `gravarRegras`.
  // The window closes only when `gravar` returns a truthy result; otherwise it stays open with
  // what was typed.
  async function salvarRegras(aoAbrir: RegrasDoPatrimonio, agora: RegrasDoPatrimonio) {
    const feito = await gravar(async () => {
      await gravarRegras(aoAbrir, agora)
      return 'Regras da entrega salvas.'
    }, 'salvar as regras da entrega')
    if (feito) setAjustando(false)
  }

  // `ator` can be absent, and then nothing that registers is offered. Importing asks for more: the
  // right to register and access to the import screen.
  const cadastra = !!ator && cadastraBens(ator)
  const importa = cadastra && abre('importacao-bens')
  const importar = () => void navegar('/app/importacao-bens')
  const outras: AcaoDoMenu[] = [
    ...(importa ? [{ id: 'importar', rotulo: 'Importar uma planilha', aoClicar: importar }] : []),
    ...(ator && temPapel(ator, 'Admin')
      ? [{ id: 'rosto', rotulo: 'Rosto e foto na entrega', aoClicar: () => setAjustando(true) }]
      : []),
  ]

  // Functions rather than ready elements, so only the chosen tab's content is created on each
  // render.
  const conteudo: Record<Aba, () => ReactNode> = {
    bens: () => (
      <ListaDoAcervo
        acervo={acervo}
        indicadores={indicadores}
        outras={outras}
        aoAbrir={({ id }) => abrirBem(id)}
        aoMover={setAMover}
        aoEtiquetar={setAEtiquetar}
        aoCadastrar={cadastra ? () => setCadastro({ bem: null }) : undefined}
      />
    ),
    // An error does not hide what was found: the list stays under a warning that there may be
    // more. The 'Nada pendente' text is held back on error, because an incomplete reading cannot
    // support it.
    pendencias: () => (
      <>
        {paraAsPendencias.erro && <ErroComTentar mensagem={`Pode haver mais: ${paraAsPendencias.erro}`} />}
        {paraAsPendencias.carregando ? (
          <Esqueleto linhas={6} altura="h-14" />
        ) : (
          <Pendencias
            itens={itens}
            ordemDosGrupos={GRUPOS_DAS_PENDENCIAS}
            grave={{ um: 'urgente', varios: 'urgentes' }}
            vazio={
              !paraAsPendencias.erro && (
                <Vazio titulo="Nada pendente" dica="Todo bem tem lugar, termo e conferência em dia." />
              )
            }
          />
        )}
      </>
    ),
    painel: () => (
      <PainelDoAcervo
        indicadores={indicadores}
        aoAbrir={({ filtro, nome }) => mostrarLista(filtro, nome)}
        aoAbrirBem={({ id }) => abrirBem(id)}
      />
    ),
    postos: () => <PostosComBens acervo={acervo} aoAbrir={abrirPosto} />,
    // The orders have a reading of their own, so their failure or delay affects this tab and
    // leaves the others usable.
    assistencia: () => {
      const { carregando, erro } = acervo.leituraDasOrdens
      if (erro) return <ErroComTentar mensagem={`Não consegui ler as ordens: ${erro}`} />
      if (carregando) return <Esqueleto linhas={6} altura="h-14" />
      return <FilaDaAssistencia ordens={acervo.ordens} ativos={ativos} aoAbrirBem={abrirBem} />
    },
  }
  const rotulos: Record<Aba, string> = {
    bens: 'Bens',
    pendencias: itens.length ? `Pendências (${itens.length})` : 'Pendências',
    painel: 'Painel',
    postos: 'Postos',
    assistencia: 'Assistência',
  }

  // The order of the cases matters. An error replaces the content; the skeleton appears only while
  // there are no bens to show, so a new reading does not blank a filled list. With no bens at all
  // the welcome takes over, except on 'postos', which can still be opened. There `temPosto` also
  // counts as true while `oQueFaltaLer` reports something about the places, so the page does not
  // claim too soon that there are no postos.
  return (
    <Pagina>
      <TituloDaPagina />
      <Segmentos
        rotulo="O que ver do patrimônio"
        valor={aba}
        opcoes={ABAS.map(valor => ({ id: valor, nome: rotulos[valor] }))}
        aoMudar={nova => trocar(new URLSearchParams(nova === 'bens' ? {} : { aba: nova }))}
      />
      {acervo.erro ? (
        <ErroComTentar mensagem={mensagemDeErro(acervo.erro, 'ler o patrimônio')} />
      ) : acervo.carregando && !ativos.length ? (
        <Esqueleto linhas={8} altura="h-14" />
      ) : ativos.length || aba === 'postos' ? (
        conteudo[aba]()
      ) : (
        <BoasVindasDoAcervo
          temPosto={postos.length > 0 || !!oQueFaltaLer(acervo.leituraDosLugares)}
          aoImportar={importa ? importar : undefined}
          aoCadastrar={cadastra ? () => setCadastro({ bem: null }) : undefined}
          aoIrParaPostos={abre('postos') ? () => void navegar('/app/postos') : undefined}
        />
      )}
      {postoAberto && !acervo.carregando && !acervo.erro && (
        <GavetaDoPosto posto={postoAberto} acervo={acervo} aoAbrirBem={abrirBem} aoFechar={() => abrirPosto('')} />
      )}
      {bemAberto && (
        <FichaDoBem
          ativoId={bemAberto}
          acervo={acervo}
          aoFechar={() => abrirBem('')}
          aoEditar={bem => setCadastro({ bem })}
          aoDuplicar={duplicarBem}
          aoEtiquetar={bem => setAEtiquetar([bem])}
        />
      )}
      {aMover && (
        <MoverJuntos escolhidos={aMover} acervo={acervo} aoAbrirBem={abrirBem} aoFechar={() => setAMover(null)} />
      )}
      {cadastro && <JanelaDoBem {...cadastro} aoFechar={() => setCadastro(null)} aoCadastrar={setNovos} />}
      {etiquetas && etiquetas.length > 0 && (
        <JanelaDeEtiquetasDeBens
          ativos={etiquetas}
          aoFechar={() => {
            // Both sources have to be cleared. If `novos` stayed, `etiquetas` would fall back to
            // the newly registered bens and the window would open again.
            setAEtiquetar(null)
            setNovos(null)
          }}
        />
      )}
      <JanelaRostoEFoto
        aberto={ajustando}
        aoFechar={() => setAjustando(false)}
        atual={config}
        catalogo={catalogo.catalogo}
        salvando={gravando}
        aoSalvar={salvarRegras}
      />
    </Pagina>
  )
}
