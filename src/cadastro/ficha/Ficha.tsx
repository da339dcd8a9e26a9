import { ArrowLeft, UserX } from 'lucide-react'
import { Activity, type ComponentType, Suspense, useEffect, useEffectEvent, useState } from 'react'
import { useBlocker } from 'react-router'
import { hoje as diaDeHoje } from '../../data/calendario/fuso'
import { diaBr } from '../../data/calendario/textos'
import { Aviso } from '../../data/ui/avisos/Aviso'
import { Selo } from '../../data/ui/avisos/Selo'
import { useToast } from '../../data/ui/avisos/toasts'
import { ErroComTentar } from '../../data/ui/formulario/ErroComTentar'
import { esquecerJanela, marcarJanelaAlterada } from '../../data/ui/janelas/edicoes'
import { pedirConfirmacao } from '../../data/ui/janelas/perguntas'
import { Segmentos } from '../../data/ui/listas/Segmentos'
import { Botao } from '../../data/ui/pagina/Botao'
import { Esqueleto } from '../../data/ui/pagina/Esqueleto'
import { Pagina } from '../../data/ui/pagina/Pagina'
import { Vazio } from '../../data/ui/pagina/Vazio'
import { mensagemDeErro } from '../../shell/erros/frases'
import { useParametrosDaUrl } from '../../shell/inicio/navegar'
import { tela } from '../../shell/inicio/salas'
import { useOfertaDoPrimeiroMes } from '../beneficiosDaFicha/ofertaDoPrimeiroMes'
import { FilhosDaFicha } from '../familia/FilhosDaFicha'
import { GarantiasDaFicha } from '../familia/GarantiasDaFicha'
import { FeriasDaFicha } from '../feriasDaFicha/FeriasDaFicha'
import { tempoDeCasa } from '../lista/tempoDeCasa'
import { DocumentosDaFicha } from '../papeis/DocumentosDaFicha'
import { ResumoDaFicha } from '../prazos/ResumoDaFicha'
import { RelogiosDaFicha } from '../relogiosDaFicha/RelogiosDaFicha'
import { dataDaSaida, estaDesligada, situacaoNaData } from '../situacaoDaPessoa'
import { AbaContrato } from './AbaContrato'
import { AbaEndereco } from './AbaEndereco'
import { AbaIdentificacao } from './AbaIdentificacao'
import { AbaPessoais } from './AbaPessoais'
import { AbaSaida } from './AbaSaida'
import { AcessoAoApp } from './AcessoAoApp'
import { CabecalhoDaFicha, type FatoDaFicha } from './CabecalhoDaFicha'
import type { ChaveDaAba, FichaAberta, PropsDaAba } from './contrato'
import { EscalaDaFicha } from './EscalaDaFicha'
import { EsocialDoContrato } from './EsocialDoContrato'
import { useFotoDaFicha } from './FotoDaFicha'
import { LinhaDoTempoDoEsocial } from './LinhaDoTempoDoEsocial'
import { MenuDeImpressao } from './MenuDeImpressao'
import { MudancasDoContrato } from './MudancasDoContrato'
import { type FichaSalva, fraseDasFalhas } from './salvarFicha'
import { type FichaNaTela, useFicha } from './useFicha'

const BeneficiosDaFicha = tela(() => import('../beneficiosDaFicha/BeneficiosDaFicha'), 'BeneficiosDaFicha')
const AbaHistorico = tela(() => import('./AbaHistorico'), 'AbaHistorico')

interface Aba {
  chave: ChaveDaAba
  titulo: string
  /**
   * De cima para baixo. Cada parte recebe `ficha` (contrato.ts) e desenha os seus próprios cartões (`SecaoDaPagina`).
   * Para pôr algo numa aba, some o componente aqui; uma aba sem partes não aparece.
   */
  partes: readonly ComponentType<PropsDaAba>[]
  /** Serve também a quem só lê o quadro da equipe. */
  noQuadro?: true
}

const ABAS: readonly Aba[] = [
  { chave: 'identificacao', titulo: 'Identificação', partes: [AbaIdentificacao, AcessoAoApp], noQuadro: true },
  { chave: 'pessoais', titulo: 'Dados pessoais', partes: [AbaPessoais, FilhosDaFicha, GarantiasDaFicha] },
  { chave: 'endereco', titulo: 'Endereço', partes: [AbaEndereco] },
  {
    chave: 'contrato',
    titulo: 'Contrato',
    partes: [AbaContrato, EscalaDaFicha, RelogiosDaFicha, MudancasDoContrato, EsocialDoContrato, LinhaDoTempoDoEsocial],
    noQuadro: true,
  },
  { chave: 'documentos', titulo: 'Documentos', partes: [DocumentosDaFicha] },
  { chave: 'beneficios', titulo: 'Benefícios', partes: [BeneficiosDaFicha] },
  { chave: 'ferias', titulo: 'Férias', partes: [FeriasDaFicha] },
  { chave: 'frequencia', titulo: 'Frequência', partes: [] },
  { chave: 'rescisao', titulo: 'Saída', partes: [AbaSaida] },
  { chave: 'historico', titulo: 'Histórico', partes: [AbaHistorico], noQuadro: true },
]

export const FICHA_NOVA = 'nova'

const perguntarAntesDeSair = () =>
  pedirConfirmacao({
    titulo: 'Sair sem salvar?',
    mensagem: 'O que você mudou nesta ficha ainda não foi salvo.',
    tom: 'atencao',
    confirmar: 'Sair sem salvar',
    cancelar: 'Continuar na ficha',
  })

/** Nada do que foi digitado se perde sem uma pergunta: nem pelo menu, nem pelo voltar do navegador, nem ao fechar. */
function useSaidaComPergunta(fichaId: string | null, alterada: boolean): void {
  const bloqueio = useBlocker(({ currentLocation, nextLocation }) => {
    const para = new URLSearchParams(nextLocation.search).get('ficha')
    return alterada && (nextLocation.pathname !== currentLocation.pathname || para !== (fichaId ?? FICHA_NOVA))
  })
  const perguntar = useEffectEvent(async () => {
    if (await perguntarAntesDeSair()) bloqueio.proceed?.()
    else bloqueio.reset?.()
  })
  useEffect(() => {
    if (bloqueio.state === 'blocked') void perguntar()
  }, [bloqueio.state])
  useEffect(() => {
    if (!alterada) return
    const segurar = (evento: BeforeUnloadEvent) => evento.preventDefault()
    marcarJanelaAlterada('ficha')
    addEventListener('beforeunload', segurar)
    return () => {
      esquecerJanela('ficha')
      removeEventListener('beforeunload', segurar)
    }
  }, [alterada])
}

const fatosDaFicha = ({ guardada, lotacao, postos }: FichaAberta, hoje: string): FatoDaFicha[] => {
  if (!guardada) return []
  const saida = dataDaSaida(guardada)
  return [
    { rotulo: 'Posto', valor: postos.find(({ id }) => id === lotacao.postoId)?.nome || 'Reserva técnica' },
    { rotulo: 'Admissão', valor: diaBr(guardada.admissao ?? '') || 'Não informada' },
    ...(saida
      ? [{ rotulo: saida < hoje ? 'Saiu em' : 'Sai em', valor: diaBr(saida) }]
      : [{ rotulo: 'Tempo de casa', valor: tempoDeCasa(guardada.admissao, hoje) || '—' }]),
  ]
}

interface PropsDaFicha {
  voltar: () => void
}

/** A ficha do endereço ("?ficha=…&aba=…"), ou uma nova. */
export function Ficha({ voltar }: PropsDaFicha) {
  const [endereco, mudarEndereco] = useParametrosDaUrl()
  const noEndereco = endereco.get('ficha')
  const [criada, setCriada] = useState<string | null>(null)
  // Quem acabou de ser cadastrado já tem id antes de o endereço mudar.
  const id = noEndereco === FICHA_NOVA ? criada : noEndereco
  if (criada && noEndereco !== FICHA_NOVA) setCriada(null)

  const irParaAba = (aba: ChaveDaAba) =>
    mudarEndereco(
      atuais => {
        atuais.set('aba', aba)
        return atuais
      },
      { replace: true },
    )
  const trocarNova = useEffectEvent((ficha: string) =>
    mudarEndereco({ ...Object.fromEntries(endereco), ficha }, { replace: true }),
  )
  useEffect(() => {
    if (criada) trocarNova(criada)
  }, [criada])

  const naTela = useFicha(id, irParaAba)
  useSaidaComPergunta(id, naTela.estado === 'aberta' && naTela.alterada && !naTela.salvando)

  return (
    <Pagina>
      <div className="-mb-2">
        <Botao variante="fantasma" className="-ml-3.5" icone={<ArrowLeft aria-hidden size={16} />} onClick={voltar}>
          Colaboradores
        </Botao>
      </div>
      <FichaOuEspera naTela={naTela} pedida={endereco.get('aba')} irParaAba={irParaAba} aoCriar={setCriada} />
    </Pagina>
  )
}

interface PropsDoCorpo {
  naTela: FichaNaTela
  pedida: string | null
  irParaAba: (aba: ChaveDaAba) => void
  aoCriar: (id: string) => void
}

function FichaOuEspera({ naTela, ...resto }: PropsDoCorpo) {
  if (naTela.estado === 'carregando') return <Esqueleto linhas={5} altura="h-24" />
  if (naTela.estado === 'erro') return <ErroComTentar mensagem={mensagemDeErro(naTela.erro, 'abrir a ficha')} />
  if (naTela.estado === 'nao-existe')
    return (
      <Vazio
        icone={<UserX aria-hidden />}
        titulo="Esta ficha não existe mais"
        dica="Ela pode ter sido excluída, ou juntada a outra da mesma pessoa."
      />
    )
  return <FichaNaMesa naTela={naTela} {...resto} />
}

type Aberta = Extract<FichaNaTela, { estado: 'aberta' }>

function useSalvar({ ficha, salvar }: Aberta, aoCriar: (id: string) => void) {
  const notify = useToast()
  const [falha, setFalha] = useState<{ texto: string; existenteId?: string } | null>(null)
  const nova = ficha.id === null
  const oferecerPrimeiroMes = useOfertaDoPrimeiroMes()

  function contar(resultado: FichaSalva) {
    if (resultado.falhas.length) {
      const existenteId = resultado.falhas.find(f => f.existenteId)?.existenteId
      setFalha({ texto: fraseDasFalhas(nova, resultado), ...(existenteId && { existenteId }) })
    } else notify(nova ? `${ficha.form.nome.trim()} foi cadastrado(a).` : 'Ficha salva.')
    if (!nova || !resultado.id) return
    aoCriar(resultado.id)
    void oferecerPrimeiroMes({ ...ficha.form, id: resultado.id })
  }

  return {
    falha,
    async salvarEContar() {
      setFalha(null)
      const resultado = await salvar()
      if (!('mensagem' in resultado)) return contar(resultado)
      setFalha({ texto: resultado.mensagem })
      ficha.irParaAba(resultado.aba)
    },
  }
}

function FichaNaMesa({ naTela, pedida, irParaAba, aoCriar }: Omit<PropsDoCorpo, 'naTela'> & { naTela: Aberta }) {
  const { ficha, alterada, salvando, descartar } = naTela
  const { form, guardada, pode, empresas } = ficha
  const hoje = diaDeHoje()
  const abas = ABAS.filter(({ partes, noQuadro }) => partes.length > 0 && (pode.lerTudo || noQuadro))
  const aba = abas.find(({ chave }) => chave === pedida)?.chave ?? 'identificacao'
  const [abertas, setAbertas] = useState<ReadonlySet<ChaveDaAba>>(new Set())
  if (!abertas.has(aba)) setAbertas(new Set([...abertas, aba]))
  const { falha, salvarEContar } = useSalvar(naTela, aoCriar)
  const nova = ficha.id === null
  const podeSalvar = pode.editar || pode.lotacao

  const aoTeclar = useEffectEvent((evento: KeyboardEvent) => {
    if (evento.key.toLowerCase() !== 's' || !(evento.ctrlKey || evento.metaKey)) return
    evento.preventDefault()
    if (alterada && !salvando) void salvarEContar()
  })
  useEffect(() => {
    const ouvir = (evento: KeyboardEvent) => aoTeclar(evento)
    addEventListener('keydown', ouvir)
    return () => removeEventListener('keydown', ouvir)
  }, [])

  return (
    <>
      <CabecalhoDaFicha
        ficha={form}
        foto={useFotoDaFicha(ficha)}
        nova={nova}
        empresa={empresas.find(({ id }) => id === form.empresaId)?.nome}
        situacao={
          guardada && (
            <Selo tom={estaDesligada(guardada, hoje) ? 'neutro' : 'ok'}>{situacaoNaData(guardada, hoje)}</Selo>
          )
        }
        fatos={fatosDaFicha(ficha, hoje)}
        acoes={<MenuDeImpressao ficha={ficha} alterada={alterada} />}
      />
      {pode.lerTudo && guardada && <ResumoDaFicha ficha={ficha} />}
      <Segmentos
        rotulo="Partes da ficha"
        valor={aba}
        opcoes={abas.map(({ chave, titulo }) => ({ valor: chave, rotulo: titulo }))}
        onChange={irParaAba}
      />
      {falha && (
        <Aviso gravidade="impede" papel="alert">
          {falha.texto}
        </Aviso>
      )}
      {abas
        .filter(({ chave }) => abertas.has(chave))
        .map(({ chave, partes }) => (
          <Activity key={chave} mode={chave === aba ? 'visible' : 'hidden'}>
            <div className="flex flex-col gap-4">
              <Suspense fallback={<Esqueleto linhas={3} altura="h-24" />}>
                {partes.map((Parte, i) => (
                  <Parte key={i} ficha={ficha} />
                ))}
              </Suspense>
            </div>
          </Activity>
        ))}
      {podeSalvar && (alterada || nova) && (
        <div className="sticky bottom-0 z-10 -mx-4 -mb-4 flex flex-wrap items-center justify-end gap-2 border-t border-slate-200 bg-white px-4 py-3 sm:-mx-6 sm:-mb-5 sm:px-6">
          <span role="status" className="mr-auto text-sm text-amber-800">
            {alterada && 'Alterações não salvas.'}
          </span>
          {alterada && (
            <Botao variante="fantasma" disabled={salvando} onClick={descartar}>
              Descartar
            </Botao>
          )}
          <Botao disabled={!alterada || salvando} onClick={() => void salvarEContar()}>
            {salvando ? 'Salvando…' : nova ? 'Cadastrar' : 'Salvar'}
          </Botao>
        </div>
      )}
    </>
  )
}
