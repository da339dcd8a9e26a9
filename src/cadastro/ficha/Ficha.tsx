/*
 * Turns the `ficha` and `aba` parameters of the address into an employee record on screen. The id
 * goes to `useFicha`, whose `estado` decides between a skeleton, an error, two empty notices and
 * the editable record with its table of tabs. Creating someone takes two steps: the editor reports
 * the new id, which is held in state at once, and an effect then writes it to the address. The
 * failure notice is kept at this level, tied to the record it speaks of, and becomes a toast once
 * the page is gone.
 */
import { ArrowLeft, UserX, WifiOff } from 'lucide-react'
import { useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from 'react'
import { FeriasDaFicha } from '@/afastamentos/ferias/ficha/FeriasDaFicha'
import { useToast } from '@/data/ui/avisos/toasts'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Pagina } from '@/data/ui/pagina/Pagina'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { comParametros, useParametrosDaUrl } from '@/data/ui/parametrosDaUrl'
import { EsocialNaFicha } from '@/esocial/pessoas/ficha/EsocialNaFicha'
import { RelogiosDaFicha } from '@/ponto/aparelhos/ficha/RelogiosDaFicha'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { tela } from '@/shell/inicio/salas'
import { useNomeNaAba } from '@/shell/inicio/tituloDaAba'
import { FilhosDaFicha } from '../familia/FilhosDaFicha'
import { GarantiasDaFicha } from '../familia/GarantiasDaFicha'
import { DocumentosDaFicha } from '../papeis/DocumentosDaFicha'
import { ResumoDaFicha } from '../prazos/ResumoDaFicha'
import { AbaContrato } from './AbaContrato'
import { AbaEndereco } from './AbaEndereco'
import { AbaIdentificacao } from './AbaIdentificacao'
import { AbaPessoais } from './AbaPessoais'
import { AbaSaida } from './AbaSaida'
import { AcessoAoApp } from './AcessoAoApp'
import { EscalaDaFicha } from './EscalaDaFicha'
import { EsocialDoContrato } from './EsocialDoContrato'
import { type Aba, type Falha, FichaEmEdicao, type PropsDaFichaAberta } from './FichaEmEdicao'
import { LinhaDoTempoDoEsocial } from './LinhaDoTempoDoEsocial'
import { MudancasDoContrato } from './MudancasDoContrato'
import type { ChaveDaAba, PartesNaFicha } from './tipos'
import { useCursorNoCampo } from './useCursorNoCampo'
import { type FichaNaTela, useFicha } from './useFicha'
import { FICHA_NOVA, useSaidaComPergunta } from './useSaidaComPergunta'

/**
 * These five hand `tela` a function that calls `import()`, so their code can be split from this
 * module. The `Suspense` and `ErrorBoundary` around each tab's parts in `FichaEmEdicao` cover the
 * wait and a failed load.
 */
const BeneficiosDaFicha = tela(() => import('@/beneficios/ficha/BeneficiosDaFicha'), 'BeneficiosDaFicha')
const FrequenciaDaFicha = tela(() => import('@/ponto/corrigir/FrequenciaDaFicha'), 'FrequenciaDaFicha')
const EscalaZeradaDaPessoa = tela(() => import('@/afastamentos/ausencias/EscalaZeradaDaPessoa'), 'EscalaZeradaDaPessoa')
const AusenciasDaFicha = tela(() => import('@/afastamentos/ausencias/AusenciasDaFicha'), 'AusenciasDaFicha')
const AbaHistorico = tela(() => import('./AbaHistorico'), 'AbaHistorico')

/**
 * Vite expands the glob at build time, so the pattern has to stay a literal. It matches
 * `naFicha.ts` exactly one folder below `/src`, and `import` picks the export of that name, so the
 * values are the objects themselves. Without `eager` they would be loader functions, and `ABAS`
 * could not be built while the module loads.
 */
const NA_FICHA = Object.values(import.meta.glob<PartesNaFicha>('/src/*/naFicha.ts', { eager: true, import: 'naFicha' }))
/**
 * A folder that offers nothing for the key adds nothing to the list. Its parts show up only in a
 * tab whose `partes` spreads this call, as `documentos` does.
 */
const dasSalas = (aba: ChaveDaAba) => NA_FICHA.flatMap(partes => partes[aba] ?? [])

/** O lugar de pôr uma aba, ou mais uma parte numa delas. */
const ABAS: readonly Aba[] = [
  {
    chave: 'identificacao',
    titulo: 'Identificação',
    partes: [ResumoDaFicha, AbaIdentificacao, AcessoAoApp],
    noQuadro: true,
  },
  { chave: 'pessoais', titulo: 'Dados pessoais', partes: [AbaPessoais, FilhosDaFicha, GarantiasDaFicha] },
  { chave: 'endereco', titulo: 'Endereço', partes: [AbaEndereco] },
  {
    chave: 'contrato',
    titulo: 'Contrato',
    partes: [
      AbaContrato,
      MudancasDoContrato,
      EscalaDaFicha,
      RelogiosDaFicha,
      EsocialDoContrato,
      EsocialNaFicha,
      LinhaDoTempoDoEsocial,
    ],
    noQuadro: true,
  },
  { chave: 'documentos', titulo: 'Documentos', partes: [DocumentosDaFicha, ...dasSalas('documentos')] },
  { chave: 'beneficios', titulo: 'Benefícios', partes: [BeneficiosDaFicha] },
  { chave: 'ferias', titulo: 'Férias', partes: [FeriasDaFicha] },
  { chave: 'ausencias', titulo: 'Ausências', partes: [AusenciasDaFicha], noQuadro: true },
  { chave: 'escala-zerada', titulo: 'Escala zerada', partes: [EscalaZeradaDaPessoa], noQuadro: true },
  { chave: 'frequencia', titulo: 'Frequência', partes: [FrequenciaDaFicha] },
  { chave: 'rescisao', titulo: 'Saída', partes: [AbaSaida] },
  { chave: 'historico', titulo: 'Histórico', partes: [AbaHistorico], noQuadro: true },
]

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
  // Forgets the created id once the address has moved on; otherwise the next blank record would
  // resolve `id` to the person created before. Setting state during render does not loop here,
  // because the condition is false on the next pass.
  if (criada && noEndereco !== FICHA_NOVA) setCriada(null)

  // `replace` keeps tab changes out of the browser history, so Back leaves the record instead of
  // walking through its tabs.
  const irParaAba = (aba: ChaveDaAba) => mudarEndereco(comParametros({ aba }), { replace: true })
  // Somada ao que já se pediu: quem passou a outra aba enquanto se salvava fica nela.
  const trocarNova = useEffectEvent((ficha: string) => mudarEndereco(comParametros({ ficha }), { replace: true }))
  // Example: the address holds `FICHA_NOVA` and the editor reports 'abc'. That render already uses
  // 'abc' as `id`; this effect then writes it to the address, `noEndereco` becomes 'abc', `id`
  // stays the same and `criada` returns to null.
  useEffect(() => {
    if (criada) trocarNova(criada)
  }, [criada])

  const naTela = useFicha(id, irParaAba)
  // Hooks must run on every render, so the ones below are called even with no record open, and
  // then get neutral values: false, or an empty name.
  const aberta = naTela.estado === 'aberta' ? naTela : null
  useCursorNoCampo(!!aberta)
  useNomeNaAba(aberta?.ficha.guardada?.nome ?? '')
  useSaidaComPergunta(id, aberta?.alterada ?? false, aberta?.salvando ?? false)
  // Fica aqui, e não na ficha desenhada: ela é refeita quando a pessoa nova ganha id, e o aviso tem de continuar.
  const [falha, setFalha] = useState<Falha | null>(null)
  const notify = useToast()
  // A ref and not state: a save still pending holds an old closure, and must read the current
  // value when its answer arrives.
  const saiu = useRef(false)
  // Logo que a ficha sai da tela: numa página ocupada, a resposta chegava antes de um efeito comum o dizer, e perdia-se.
  useLayoutEffect(() => {
    // Strict Mode runs setup, cleanup and setup again in development with the same ref. Without
    // this reset the flag would stay true and failures would go to toasts with the page still
    // open.
    saiu.current = false
    return () => {
      saiu.current = true
    }
  }, [])
  /** Quem saiu sem esperar pela resposta já não vê o aviso da ficha. */
  const contarFalha = (nova: Falha | null) => (nova && saiu.current ? notify(nova.texto, 'error') : setFalha(nova))

  // The failure goes down only while its `ficha` equals the `id` on screen, so opening another
  // record hides it. A creation that got no id carries null, which matches the blank record.
  return (
    <Pagina>
      <div className="-mb-2">
        <Botao variante="fantasma" className="-ml-3.5" icone={<ArrowLeft aria-hidden size={16} />} onClick={voltar}>
          Colaboradores
        </Botao>
      </div>
      <FichaOuEspera
        naTela={naTela}
        pedida={endereco.get('aba')}
        irParaAba={irParaAba}
        aoCriar={setCriada}
        falha={falha?.ficha === id ? falha : null}
        aoFalhar={contarFalha}
      />
    </Pagina>
  )
}

type PropsDoCorpo = Omit<PropsDaFichaAberta, 'naTela' | 'abas'> & { naTela: FichaNaTela }

/**
 * The early returns narrow `naTela` until just the open state is left for the editor. A further
 * `estado` in `FichaNaTela` would fail to type-check at the last return until it gets a branch of
 * its own.
 */
function FichaOuEspera({ naTela, ...resto }: PropsDoCorpo) {
  if (naTela.estado === 'carregando') return <Esqueleto linhas={5} altura="h-24" />
  if (naTela.estado === 'erro') return <ErroComTentar mensagem={mensagemDeErro(naTela.erro, 'abrir a ficha')} />
  if (naTela.estado === 'sem-copia')
    return (
      <Vazio
        icone={<WifiOff aria-hidden />}
        titulo="Esta ficha não está neste aparelho"
        dica="Sem conexão, só abrem as que ele já leu. Ela aparece aqui assim que a internet voltar."
      />
    )
  if (naTela.estado === 'nao-existe')
    return (
      <Vazio
        icone={<UserX aria-hidden />}
        titulo="Esta ficha não existe mais"
        dica="Ela pode ter sido excluída, ou juntada a outra da mesma pessoa."
      />
    )
  return <FichaEmEdicao naTela={naTela} abas={ABAS} {...resto} />
}
