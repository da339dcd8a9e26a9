import { Pencil, Plus, ScanFace, Trash2, Users } from 'lucide-react'
import { lazy, Suspense, useMemo, useState } from 'react'
import { tiposDeGrupo } from '@/comunicacao/escritorio/direitos'
import { hoje as diaDeHoje } from '@/data/calendario/fuso'
import { useCollection, useDoc } from '@/data/leituras/ganchos'
import { compararTexto, juntarClasses, primeiroNome } from '@/data/texto/basico'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Selo } from '@/data/ui/avisos/Selo'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { CartaoKpi } from '@/data/ui/graficos/cartoes'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { AntesDaLista } from '@/data/ui/listas/AntesDaLista'
import { CaixaDaLinha } from '@/data/ui/listas/CaixaDaLinha'
import { ListaLonga } from '@/data/ui/listas/ListaLonga'
import { useDigitando } from '@/data/ui/listas/useDigitando'
import { useFiltrosDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { useMarcados } from '@/data/ui/listas/useMarcados'
import { Botao, BotaoIcone } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { useAuth } from '@/sessao/contexto'
import { mensagemDaRecusa, mensagemDeErro } from '@/sessao/erros/frases'
import { atorPode } from '@/sessao/permissoes/ator'
import { camposExtrasPara } from '../ajustes/cadastroExigido'
import { JanelaDoBook } from '../book/JanelaDoBook'
import type { LinksDosEventos } from '../links/conjuntoDeLinks'
import { PainelDosLinksPublicos } from '../links/PainelDosLinksPublicos'
import { cuidaDosLinks } from '../links/quemCuida'
import { formatarDinheiroDoEvento as dinheiro } from '../noite/contasDaNoite'
import { VIGILANTE } from '../noite/textosDosLinks'
import { useEventosConfig } from '../noite/useEventosConfig'
import { usePodeVerValores } from '../noite/useEventosValores'
import type { Prestador } from '../tipos'
import { acaoDoPrestador } from './acaoDoPrestador'
import { CadastrosBarrados, useCadastrosBarrados } from './CadastrosBarrados'
import { FichaDoPrestador } from './FichaDoPrestador'
import { FichasRepetidas } from './FichasRepetidas'
import { BarraDeFiltrosDosPrestadores } from './FiltrosDaTela'
import {
  type ATALHOS_DO_CADASTRO,
  contarFiltros,
  estadoDaValidade,
  type FiltrosDosPrestadores,
  filtrarPrestadores,
  filtrosDoAtalho,
  resumoDoCadastro,
  UM_A_UM,
} from './filtrosDosPrestadores'
import { GrupoDeVagasModal } from './GrupoDeVagasModal'
import { JanelaDoPrestador } from './JanelaDoPrestador'
import { JanelaDosRostos } from './JanelaDosRostos'
import { PedidosPendentes } from './PedidosPendentes'
import { temChave } from './pixDoPrestador'
import { Retrato } from './Retrato'

const FaceCaptureModal = lazy(async () => ({
  default: (await import('@/ponto/rosto/cadastro/FaceCaptureModal')).FaceCaptureModal,
}))

const SEM_FILTROS = {
  busca: '',
  funcao: '',
  status: '',
  cnv: '',
  reciclagem: '',
  rosto: '',
  pix: '',
  origem: '',
  autorizador: '',
}

const FILTRAVEIS = ['numero', 'simnao', 'escolha', 'multipla']

type Resumo = ReturnType<typeof resumoDoCadastro>

const ATALHOS: { atalho: keyof typeof ATALHOS_DO_CADASTRO; rotulo: string; conta: keyof Resumo; alerta?: true }[] = [
  { atalho: 'ativos', rotulo: 'Ativos', conta: 'ativos' },
  { atalho: 'sem-rosto', rotulo: 'Sem rosto', conta: 'semRosto', alerta: true },
  { atalho: 'sem-pix', rotulo: 'Sem PIX', conta: 'semPix', alerta: true },
  { atalho: 'provisorio', rotulo: 'Provisórios da porta', conta: 'provisorios', alerta: true },
  { atalho: 'cnv-vencida', rotulo: 'CNV vencida', conta: 'cnvVencida', alerta: true },
  { atalho: 'cnv-vencendo', rotulo: 'CNV vence em 30 dias', conta: 'cnvVencendo', alerta: true },
  { atalho: 'reciclagem-vencida', rotulo: 'Reciclagem vencida', conta: 'reciclagemVencida', alerta: true },
]

type Aberta = { janela: 'ficha' | 'edicao' | 'rosto'; id: string } | { janela: 'nova' | 'book' | 'grupo' } | null

export function PrestadoresPage() {
  const { ator } = useAuth()
  const hoje = diaDeHoje()
  const { data: guardados, loading, error } = useCollection('prestadores')
  const { cfg } = useEventosConfig()
  const veValores = usePodeVerValores()
  const [escritos, mudarEscritos] = useFiltrosDaTela(SEM_FILTROS)
  const [doAmbiente, setDoAmbiente] = useState<Pick<FiltrosDosPrestadores, 'extras' | 'faixas'>>({})
  const [aberta, setAberta] = useState<Aberta>(null)
  // Fica por baixo da ficha que se abre dela: uma conferência de milhares de fotos não se recomeça.
  const [conferindoRostos, setConferindoRostos] = useState(false)
  const { ids: noBook, marca: marcaDoBook, definir: definirBook } = useMarcados()
  const digitando = useDigitando(escritos.busca)
  const { gravar, gravando } = useGravacao({ frase: mensagemDaRecusa })
  const pode = (acao: string) => !!ator && atorPode(ator, acao)
  const links = useDoc('config', 'eventos_links')
  const barrados = useCadastrosBarrados().data.length
  const aDecidir = guardados.filter(p => p.alteracaoPendente && !p.juntadaEm).length + (pode('inserir') ? barrados : 0)
  const fazGrupo = !!ator && tiposDeGrupo(ator).includes('vagas')

  const prestadores = useMemo(
    () => guardados.filter(p => !p.juntadaEm).sort((a, b) => compararTexto(a.nome, b.nome)),
    [guardados],
  )
  const contexto = useMemo(
    () => ({ hoje, comRosto: new Set(prestadores.filter(p => p.temBiometria).map(({ id }) => id)) }),
    [hoje, prestadores],
  )
  const filtros = useMemo(() => ({ ...escritos, ...doAmbiente }), [escritos, doAmbiente])
  const visiveis = useMemo(() => filtrarPrestadores(prestadores, filtros, contexto), [prestadores, filtros, contexto])
  const resumo = useMemo(() => resumoDoCadastro(prestadores, contexto), [prestadores, contexto])
  const campos = camposExtrasPara(cfg, cfg.funcoes).filter(({ tipo }) => FILTRAVEIS.includes(tipo))

  function escolher({ extras, faixas, ...fixos }: FiltrosDosPrestadores) {
    mudarEscritos({ ...SEM_FILTROS, ...fixos })
    setDoAmbiente({ extras, faixas })
  }
  const emUso = (atalho: string) => {
    const dele: FiltrosDosPrestadores = { ...SEM_FILTROS, ...filtrosDoAtalho(atalho) }
    return !contarFiltros(doAmbiente) && UM_A_UM.every(nome => escritos[nome] === dele[nome])
  }

  const excluir = ({ id, nome }: Prestador) =>
    gravar(async () => {
      const antes = await acaoDoPrestador({ acao: 'antesDeExcluir', prestadorId: id })
      const semPagar = 'semPagar' in antes ? antes.semPagar : 0
      const sim = await pedirConfirmacao({
        titulo: `Excluir ${nome}?`,
        tom: 'perigo',
        mensagem:
          'O cadastro, o rosto e a foto são apagados, e a pessoa sai das escalas que ainda vêm. Presenças e pagamentos ficam.',
        aviso: semPagar
          ? `${semPagar} diária(s) ainda não foram pagas: sem a ficha, não há chave PIX para elas.`
          : undefined,
        confirmar: 'Excluir o prestador',
      })
      if (!sim) return null
      const feito = await acaoDoPrestador({ acao: 'excluir', prestadorId: id })
      const quantos = 'retirado' in feito ? feito.retirado : 0
      return `${primeiroNome(nome)} excluído — rosto e foto apagados${quantos ? `, retirado de ${quantos} escala(s)` : ''}. Pode se recadastrar pelo link.`
    }, 'excluir o prestador')

  const fichaAberta = aberta && 'id' in aberta ? prestadores.find(({ id }) => id === aberta.id) : undefined
  const novo = pode('inserir') && (
    <Botao icone={<Plus aria-hidden size={16} />} onClick={() => setAberta({ janela: 'nova' })}>
      Novo prestador
    </Botao>
  )
  return (
    <Pagina>
      <TituloDaPagina
        acoes={
          <>
            {pode('editar') && (
              <Botao
                variante="secundario"
                icone={<ScanFace aria-hidden size={16} />}
                onClick={() => setConferindoRostos(true)}
              >
                Conferir os rostos
              </Botao>
            )}
            {novo}
          </>
        }
      />
      {error && <ErroComTentar mensagem={mensagemDeErro(error, 'ler os prestadores')} />}
      <AntesDaLista titulo={aDecidir ? `Resumo, e ${aDecidir} caso(s) a decidir` : 'Resumo'}>
        <div className="grid grid-cols-2 gap-3 sm:grid-cols-4 xl:grid-cols-7">
          {ATALHOS.map(({ atalho, rotulo, conta, alerta }) => (
            <CartaoKpi
              key={atalho}
              rotulo={rotulo}
              valor={resumo[conta].toLocaleString('pt-BR')}
              tom={alerta && resumo[conta] ? 'atencao' : 'neutro'}
              ativo={emUso(atalho)}
              aoClicar={() => escolher(emUso(atalho) ? {} : filtrosDoAtalho(atalho))}
            />
          ))}
        </div>
        <PedidosPendentes prestadores={prestadores} />
        {pode('inserir') && <CadastrosBarrados />}
        {pode('excluir') && <FichasRepetidas prestadores={prestadores} />}
        <PainelDosLinksPublicos
          config={links.data as LinksDosEventos | null}
          carregado={!links.loading}
          erro={links.error}
          podeGerir={!!ator && cuidaDosLinks(ator)}
        />
      </AntesDaLista>
      <BarraDeFiltrosDosPrestadores
        filtros={filtros}
        campos={campos}
        mostrando={visiveis.length}
        total={prestadores.length}
        aoLimpar={() => escolher({})}
        aoMudar={({ extras, faixas, ...fixos }) => {
          if (extras || faixas)
            setDoAmbiente(antes => ({ extras: extras ?? antes.extras, faixas: faixas ?? antes.faixas }))
          else mudarEscritos(fixos)
        }}
      />
      {loading && !prestadores.length && <Esqueleto linhas={6} altura="h-16" />}
      {!loading && !error && !visiveis.length && (
        <Vazio
          icone={<Users aria-hidden />}
          titulo={prestadores.length ? 'Ninguém combina com a busca e os filtros' : 'Nenhum prestador ainda'}
          dica={!prestadores.length && 'Quem trabalha por evento, fora do quadro, recebe por diária.'}
          acao={!prestadores.length && novo}
        />
      )}
      {noBook.size > 0 && (
        <Aviso
          gravidade="info"
          acoes={
            <>
              <Botao variante="escritorio" onClick={() => definirBook([])}>
                Desmarcar
              </Botao>
              {fazGrupo && (
                <Botao variante="escritorio" onClick={() => setAberta({ janela: 'grupo' })}>
                  Grupo de vagas
                </Botao>
              )}
              <Botao onClick={() => setAberta({ janela: 'book' })}>Montar o book</Botao>
            </>
          }
        >
          {noBook.size} marcado(s) para o book{fazGrupo && ' ou para o grupo de vagas'}.
        </Aviso>
      )}
      {visiveis.length > 0 && (
        <ListaLonga
          itens={visiveis}
          idDe={({ id }) => id}
          className="flex flex-col gap-2 pb-2"
          alturaDoItem={68}
          digitando={digitando}
        >
          {p => (
            <LinhaDoPrestador
              prestador={p}
              hoje={hoje}
              veValores={veValores}
              noBook={marcaDoBook(p.id)}
              aoAbrir={() => setAberta({ janela: 'ficha', id: p.id })}
              aoEditar={pode('editar') ? () => setAberta({ janela: 'edicao', id: p.id }) : null}
              aoTirarFoto={pode('editar') ? () => setAberta({ janela: 'rosto', id: p.id }) : null}
              aoExcluir={pode('excluir') && !gravando ? () => void excluir(p) : null}
            />
          )}
        </ListaLonga>
      )}
      {conferindoRostos && (
        <JanelaDosRostos
          prestadores={prestadores}
          aoAbrir={id => setAberta({ janela: 'ficha', id })}
          aoFechar={() => setConferindoRostos(false)}
        />
      )}
      {aberta?.janela === 'ficha' && fichaAberta && (
        <FichaDoPrestador
          prestador={fichaAberta}
          temRosto={!!fichaAberta.temBiometria}
          aoEditar={pode('editar') ? () => setAberta({ janela: 'edicao', id: fichaAberta.id }) : null}
          aoFechar={() => setAberta(null)}
        />
      )}
      {(aberta?.janela === 'nova' || (aberta?.janela === 'edicao' && fichaAberta)) && (
        <JanelaDoPrestador
          key={fichaAberta?.id ?? 'nova'}
          prestador={fichaAberta ?? null}
          todos={prestadores}
          aoSalvar={rosto => setAberta(rosto && { janela: 'rosto', id: rosto.id })}
          aoFechar={() => setAberta(null)}
        />
      )}
      {aberta?.janela === 'rosto' && fichaAberta && (
        <Suspense>
          <FaceCaptureModal
            colecao="biometria_eventos"
            pessoaId={fichaAberta.id}
            nome={fichaAberta.nome}
            foto={fichaAberta.fotoUrl}
            aoConcluir={() => setAberta(null)}
            aoFechar={() => setAberta(null)}
          />
        </Suspense>
      )}
      {aberta?.janela === 'grupo' && (
        <GrupoDeVagasModal
          prestadores={prestadores.filter(({ id }) => noBook.has(id))}
          aoFechar={() => setAberta(null)}
        />
      )}
      {aberta?.janela === 'book' && (
        <JanelaDoBook
          pessoas={prestadores
            .filter(({ id }) => noBook.has(id))
            .map(prestador => ({ prestador, funcao: '', fotoUrl: prestador.fotoUrl ?? '' }))}
          titulo="Nossa equipe"
          identificacao=""
          aoFechar={() => setAberta(null)}
        />
      )}
    </Pagina>
  )
}

interface PropsDaLinha {
  prestador: Prestador
  hoje: string
  veValores: boolean
  noBook: ReturnType<ReturnType<typeof useMarcados>['marca']>
  aoAbrir: () => void
  aoEditar: (() => void) | null
  aoTirarFoto: (() => void) | null
  aoExcluir: (() => void) | null
}

function LinhaDoPrestador({
  prestador: p,
  hoje,
  veValores,
  noBook,
  aoAbrir,
  aoEditar,
  aoTirarFoto,
  aoExcluir,
}: PropsDaLinha) {
  const diaria = veValores && !!p.diariaPadraoCentavos && dinheiro(p.diariaPadraoCentavos)
  const vencida = (dia: unknown) => estadoDaValidade(dia, hoje) === 'vencida'
  return (
    <div
      className={juntarClasses(
        'cartao flex flex-wrap items-center gap-x-3 gap-y-2 py-2',
        p.status === 'Bloqueado' && 'border-red-200 bg-red-50',
        p.status === 'Inativo' && 'apagado',
      )}
    >
      <CaixaDaLinha title="Marcar para o book" rotulo={`Marcar para o book: ${p.nome}`} {...noBook} />
      <button
        type="button"
        title="Abrir ficha (histórico e recibo)"
        onClick={aoAbrir}
        className="alvo -my-1 flex min-w-0 flex-1 basis-64 items-center gap-3 rounded-md py-1 text-left hover:bg-slate-50"
      >
        <Retrato nome={p.nome} url={p.fotoUrl} tamanho={40} />
        <span className="min-w-0">
          <span className="block truncate font-medium text-slate-900">{p.nome}</span>
          <span className="block truncate text-sm text-slate-600 tabular-nums">
            {[p.cpf || 'sem CPF', ...(p.funcoes ?? []), diaria].filter(Boolean).join(' · ')}
          </span>
        </span>
      </button>
      <span className="flex flex-wrap gap-1.5 max-sm:mr-auto">
        {p.status === 'Bloqueado' && <Selo tom="grave">bloqueado</Selo>}
        {!p.temBiometria && <Selo tom="atencao">sem rosto</Selo>}
        {!temChave(p) && <Selo tom="atencao">sem PIX</Selo>}
        {vencida(p.cnvValidade) && <Selo tom="grave">CNV vencida</Selo>}
        {p.funcoes?.includes(VIGILANTE) && vencida(p.reciclagemValidade) && <Selo tom="grave">recicl. vencida</Selo>}
      </span>
      <span className="flex">
        {aoTirarFoto && (
          <BotaoIcone title="Cadastrar/refazer o rosto" aria-label={`Rosto de ${p.nome}`} onClick={aoTirarFoto}>
            <ScanFace aria-hidden size={16} />
          </BotaoIcone>
        )}
        {aoEditar && (
          <BotaoIcone title="Editar" aria-label={`Editar ${p.nome}`} onClick={aoEditar}>
            <Pencil aria-hidden size={16} />
          </BotaoIcone>
        )}
        {aoExcluir && (
          <BotaoIcone title="Excluir" aria-label={`Excluir ${p.nome}`} onClick={aoExcluir}>
            <Trash2 aria-hidden size={16} />
          </BotaoIcone>
        )}
      </span>
    </div>
  )
}
