/*
 * Lets the user take a person's record off the list in one of four ways: end the employment, merge
 * with a duplicate, delete an unused record, or erase it with its history. The window first asks
 * the server for the history, which decides what is blocked and which way out is suggested. Each
 * way out has an entry in a table saying when it is ready and what it runs, and the main button
 * goes through that table. Success leaves through aoTerminar with a message; a failure stays
 * written in the window.
 */
import { ArrowLeftRight, Eraser, Merge, Trash2, UserMinus } from 'lucide-react'
import { type ReactNode, useEffect, useMemo, useState } from 'react'
import { hoje } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { emLista, pluralizar } from '@/data/texto/basico'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useToast } from '@/data/ui/avisos/toasts'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { Janela } from '@/data/ui/janelas/Janela'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Valores } from '@/data/ui/pagina/Valores'
import { SeletorPessoa } from '@/data/ui/pessoas/SeletorPessoa'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { temPapel } from '@/sessao/permissoes/ator'
import { pessoaOpcoes } from '../equipe/pessoaOpcoes'
import { estaAtiva, ultimoDiaAteHoje } from '../situacaoDaPessoa'
import type { Funcionario } from '../tipos'
import { type AvisoDaAcao, avisoDaSaida } from './avisoDaSaida'
import {
  deveFicar,
  diferencasDePessoa,
  empregoQueSePerde,
  fichaParecida,
  pagamentoQueSePerde,
  resumoDaFicha,
  saidaQueSePerde,
  valorNaComparacao,
} from './comparar'
import {
  apagarTudoDaFicha,
  consultarHistoricoDaFicha,
  desligarFicha,
  excluirFicha,
  juntarFichas,
} from './fichaDeColaborador'
import { camposDeIdentidade, rotulosDosCamposDaFicha } from './identidade'
import { OpcaoDeSaida } from './OpcaoDeSaida'
import { dicaDaSaida, erroDoUltimoDia, jaDesligada, saidaJaConfirmada } from './ultimoDia'

type Saida = 'desligar' | 'excluir' | 'juntar' | 'apagarTudo'

/** Nulo enquanto o servidor procura; `motivo` quando ele não soube dizer. */
type Historico = { resumo: string; motivo?: string } | null

/**
 * Both outcomes of the call end in an object, so null means only that the answer has not come yet.
 * A refusal or a rejected call fills motivo and leaves resumo empty; a record without history has
 * an empty resumo and no motivo.
 */
function useHistorico(fichaId: string): Historico {
  const [historico, setHistorico] = useState<Historico>(null)
  useEffect(() => {
    let vale = true
    const guardar = (achado: Historico) => vale && setHistorico(achado)
    consultarHistoricoDaFicha(fichaId).then(
      ({ ok, historico: achado, bloqueios }) =>
        guardar(
          ok && achado
            ? { resumo: achado.temHistorico ? achado.resumo : '' }
            : { resumo: '', motivo: bloqueios.join(' ') || 'Não consegui conferir o histórico da ficha.' },
        ),
      erro => guardar({ resumo: '', motivo: mensagemDeErro(erro, 'conferir o histórico da ficha') }),
    )
    // Makes guardar ignore an answer that arrives after the window has closed or moved to another
    // record; without it, a slow reply could overwrite the newer one.
    return () => {
      vale = false
    }
  }, [fichaId])
  return historico
}

/**
 * Counted after trimming, so "  ab " has 2 characters and is still too short.
 */
const MOTIVO_MINIMO = 3

/**
 * Starts with a space because it is glued to the end of a finished sentence; zero mentions add
 * nothing.
 */
const ondeAindaAparece = (mencoes: number): string =>
  mencoes > 0
    ? ` Ela ainda aparece em ${pluralizar(mencoes, 'registro', 'registros')} de várias pessoas, como pedidos de benefício e documentos assinados.`
    : ''

interface PropsDaComparacao {
  sai: Funcionario
  fica: Funcionario
  aoInverter: () => void
}

/**
 * The comparisons depend on direction: sai is the record that disappears and fica the one that
 * stays, so inverting them can change which warnings appear. The warnings inform without blocking,
 * and the merge can still be confirmed with all of them on screen.
 */
function Comparacao({ sai, fica, aoInverter }: PropsDaComparacao) {
  const diferencas = diferencasDePessoa(sai, fica)
  const acabouEm = empregoQueSePerde(sai, fica)
  const saidaEm = saidaQueSePerde(sai, fica)
  const doPagamento = pagamentoQueSePerde(sai, fica)
  const lado = (titulo: string, ficha: Funcionario) => (
    <div className="min-w-0 rounded-lg border border-slate-200 px-3 py-2">
      <p className="text-xs font-medium text-slate-500">{titulo}</p>
      <p className="truncate font-medium text-slate-900">{ficha.nome}</p>
      <p className="text-xs text-slate-600">{resumoDaFicha(ficha, hoje())}</p>
      <Valores
        linhas={camposDeIdentidade.map(campo => [
          rotulosDosCamposDaFicha[campo],
          valorNaComparacao(ficha, campo) || '—',
        ])}
      />
    </div>
  )
  return (
    <>
      {diferencas.length > 0 && (
        <Aviso>
          Confira se é mesmo a mesma pessoa: {diferencas.join(', ')}. Depois de juntar, não dá para separar.
        </Aviso>
      )}
      {acabouEm && (
        <Aviso>
          A ficha que sai é do emprego que acabou em {diaBr(acabouEm)}: a admissão, a saída e a matrícula dele não
          passam para a outra. Para as guardar, deixe as duas.
        </Aviso>
      )}
      {saidaEm && (
        <Aviso>
          A ficha que sai tem o último dia em {diaBr(saidaEm)}, que não passa para a outra: a pessoa continuaria na
          equipe, na folha e no aplicativo. Se saiu mesmo da empresa, inverta.
        </Aviso>
      )}
      {doPagamento.length > 0 && (
        <Aviso>
          Da ficha que sai, não passa para a outra {emLista(doPagamento)}. Se é o que vale hoje, inverta, ou corrija
          antes a que fica.
        </Aviso>
      )}
      {estaAtiva(sai) && !estaAtiva(fica) && (
        <Aviso>A ficha que fica está desligada: a pessoa deixaria de estar na equipe.</Aviso>
      )}
      <div className="grid gap-3 sm:grid-cols-2">
        {lado('Sai', sai)}
        {lado('Fica, com o que faltar nela', fica)}
      </div>
      <Botao
        variante="escritorio"
        className="self-center"
        icone={<ArrowLeftRight aria-hidden size={14} />}
        onClick={aoInverter}
      >
        Inverter: fica a outra
      </Botao>
    </>
  )
}

/**
 * The order of the keys is the order of the options on screen. The Record type requires an entry
 * here for each new Saida.
 */
const OPCOES: Record<Saida, { icone: ReactNode; rotulo: string; titulo: string; texto: string }> = {
  desligar: {
    icone: <UserMinus aria-hidden />,
    rotulo: 'Desligar',
    titulo: 'Desligar',
    texto: 'A ficha e todo o histórico ficam guardados. A pessoa sai dos postos, das rondas e do relógio.',
  },
  juntar: {
    icone: <Merge aria-hidden />,
    rotulo: 'Juntar',
    titulo: 'Juntar com outra ficha da mesma pessoa',
    texto: 'O histórico passa para a ficha que fica, e a repetida some.',
  },
  excluir: {
    icone: <Trash2 aria-hidden />,
    rotulo: 'Excluir',
    titulo: 'Excluir',
    texto: 'Some com a lotação e o rosto. Serve para fichas que nunca foram usadas.',
  },
  apagarTudo: {
    icone: <Eraser aria-hidden />,
    rotulo: 'Apagar tudo',
    titulo: 'Apagar tudo',
    texto:
      'A ficha, o histórico e os documentos dela somem para sempre. Quem já recebeu, tem a receber ou bateu ponto não se apaga: só o rosto de quem saiu.',
  },
}
/**
 * The cast is needed because Object.keys is typed as string[]; the keys come out in the order they
 * were written.
 */
const SAIDAS = Object.keys(OPCOES) as Saida[]

interface Situacao {
  ficha: Funcionario
  historico: NonNullable<Historico>
  ehAdmin: boolean
}

/** Por que cada saída não se pode escolher; as que faltam, podem. */
function impedimentos({ ficha, historico, ehAdmin }: Situacao): Partial<Record<Saida, string>> {
  // The first reason found is the one shown: a record already closed comes before an exit already
  // confirmed.
  const desligar = jaDesligada(ficha) || saidaJaConfirmada(ficha)
  // A false condition spreads nothing, so a missing key means the option is open. A history lookup
  // that failed blocks 'excluir' just as a real history does, since nobody could tell that the
  // record was unused. 'juntar' is not blocked here.
  return {
    ...(desligar && { desligar }),
    ...((historico.resumo || historico.motivo) && { excluir: 'Só se exclui uma ficha que não tem histórico.' }),
    ...(!ehAdmin && { apagarTudo: 'Só um administrador apaga uma ficha com o histórico.' }),
  }
}

interface PropsDoModal {
  ficha: Funcionario
  /** Onde procurar a outra ficha da mesma pessoa. */
  fichas: readonly Funcionario[]
  /** A outra ficha, quando já se veio para juntar com ela. */
  juntarCom?: string
  /**
   * Called when the user closes the window; a finished action goes through aoTerminar instead.
   */
  aoFechar: () => void
  aoTerminar: (aviso: AvisoDaAcao) => void
}

/** As quatro formas de uma ficha sair da lista: só uma delas perde o que a pessoa fez na empresa. */
export function ExcluirFichaModal({ ficha, fichas, juntarCom, aoFechar, aoTerminar }: PropsDoModal) {
  const { ator } = useAuth()
  const notify = useToast()
  const historico = useHistorico(ficha.id)
  // The record asked for in juntarCom wins; if it is not in the list, or none was asked for, the
  // one that looks like the same person is used.
  const parecida = useMemo(
    () => fichas.find(({ id }) => id === juntarCom) ?? fichaParecida(ficha, fichas),
    [ficha, fichas, juntarCom],
  )
  // Null until the user clicks an option; until then the suggestion worked out below applies.
  const [escolhida, setEscolhida] = useState<Saida | null>(null)
  const [saidaEm, setSaidaEm] = useState(() => ultimoDiaAteHoje(ficha))
  // The similar record only gives the starting value. State keeps it from then on, so a later
  // change in the list does not undo what the user picked.
  const [outraId, setOutraId] = useState(parecida?.id ?? '')
  // True when the record that opened the window is the one to keep; false when the other one stays
  // and this one disappears.
  const [ficaEsta, setFicaEsta] = useState(() => !!parecida && deveFicar(ficha, parecida))
  const [motivo, setMotivo] = useState('')
  // O que impede pode levar tempo para resolver: fica escrito depois que o aviso some.
  const [falha, setFalha] = useState('')
  // An empty text clears the message written in the window without raising a toast.
  const { gravar, gravando: ocupada } = useGravacao({
    mostrarErro(texto) {
      setFalha(texto)
      if (texto) notify(texto, 'error')
    },
  })
  const outras = useMemo(() => pessoaOpcoes(fichas.filter(({ id }) => id !== ficha.id)), [fichas, ficha.id])
  const acharFicha = (qual: string) => fichas.find(({ id }) => id === qual)
  const outra = acharFicha(outraId)
  const { nome } = ficha

  // Picking another record proposes again which of the two should stay, so an earlier manual
  // inversion does not carry over to a different pair.
  function escolherOutra(qual: string) {
    const nova = acharFicha(qual)
    setOutraId(qual)
    setFicaEsta(!!nova && deveFicar(ficha, nova))
  }

  // Stays null until the history arrives, which also holds back the suggestion below.
  const impedidas = historico && impedimentos({ ficha, historico, ehAdmin: ator !== null && temPapel(ator, 'Admin') })
  const sugeridas: Saida[] = parecida ? ['juntar'] : ['excluir', 'desligar']
  // The user's click comes first, then the first suggestion that is not blocked. With no similar
  // record and some history, 'excluir' is blocked and 'desligar' is proposed; if that is blocked
  // too, the result is null and the main button stays disabled. With a similar record the
  // suggestion is 'juntar'.
  const saida = escolhida ?? (impedidas && sugeridas.find(qual => !impedidas[qual])) ?? null

  // Rebuilt on each render, so every action uses the date, record and reason currently on screen.
  // pronta controls the main button, and fazer runs only from concluir.
  const fazeres: Record<Saida, { pronta: boolean; fazer: () => Promise<AvisoDaAcao> }> = {
    desligar: {
      pronta: saidaEm !== '' && !erroDoUltimoDia(ficha, saidaEm),
      fazer: async () => avisoDaSaida(nome, await desligarFicha(ficha.id, saidaEm)),
    },
    excluir: {
      pronta: true,
      // Needs no check of the result, because excluirFicha throws when the server refuses or finds
      // history.
      fazer: async () => {
        await excluirFicha(ficha.id)
        return { texto: `${nome}: ficha excluída.`, tipo: 'success' }
      },
    },
    juntar: {
      pronta: !!outra,
      fazer: async () => {
        // Both ids swap together. With this record "a" and the other "b", ficaEsta true keeps a
        // and removes b; false keeps b and removes a.
        const [manterId, sairId] = ficaEsta ? [ficha.id, outraId] : [outraId, ficha.id]
        const { ok, bloqueios, movidos } = await juntarFichas({ manterId, sairId })
        // The server reports a refusal as a normal answer, so it is turned into an error here;
        // otherwise the success message below would be returned.
        if (!ok) throw new Error(bloqueios.join(' '))
        return {
          texto: `Fichas juntadas em ${ficaEsta ? nome : outra?.nome}${movidos ? `: ${movidos} registro(s) passaram para ela` : ''}.`,
          tipo: 'success',
        }
      },
    },
    apagarTudo: {
      pronta: motivo.trim().length >= MOTIVO_MINIMO,
      fazer: async () => {
        // As with the merge, an answer that is not ok must become an error before the success text
        // is built.
        const { ok, bloqueios, apagados, mencoes } = await apagarTudoDaFicha({ fichaId: ficha.id, motivo })
        if (!ok) throw new Error(bloqueios.join(' '))
        return {
          texto: `${nome}: ficha apagada com ${apagados} registro(s).${ondeAindaAparece(mencoes)}`,
          tipo: 'success',
        }
      },
    },
  }

  const concluir = () =>
    saida &&
    gravar(async () => {
      // aoTerminar runs only after the action has finished; if the action throws, this line stops
      // there and the caller is not told of a success.
      aoTerminar(await fazeres[saida].fazer())
      return ''
    }, 'tirar a ficha')

  // While the history is loading, the options are not drawn and nothing can be chosen, so saida is
  // null and the main button is disabled.
  return (
    <Janela
      open
      size="lg"
      aoFechar={aoFechar}
      title={nome || 'Colaborador sem nome'}
      subtitulo="Tirar a ficha da lista"
      principal={{
        rotulo: saida ? OPCOES[saida].rotulo : 'Escolha uma saída',
        fazendo: 'Um momento…',
        gravando: ocupada,
        disabled: !saida || !fazeres[saida].pronta,
        variante: 'perigo',
        aoClicar: concluir,
      }}
    >
      {!historico ? (
        <Esqueleto linhas={4} altura="h-16" />
      ) : (
        <div className="flex flex-col gap-3">
          {historico.motivo && <Aviso gravidade="impede">{historico.motivo}</Aviso>}
          {historico.resumo && <Aviso gravidade="info">Esta ficha tem histórico: {historico.resumo}.</Aviso>}
          <div className="flex flex-col gap-2">
            {SAIDAS.map(qual => (
              <OpcaoDeSaida
                key={qual}
                {...OPCOES[qual]}
                ativo={saida === qual}
                onClick={() => !ocupada && setEscolhida(qual)}
                desligado={impedidas?.[qual]}
              />
            ))}
          </div>
          {saida === 'desligar' && (
            <CampoForm
              label="Último dia trabalhado"
              required
              hint={dicaDaSaida(ficha, hoje())}
              error={erroDoUltimoDia(ficha, saidaEm)}
              className="sm:max-w-72"
            >
              <CampoData value={saidaEm} max={hoje()} aoMudar={setSaidaEm} />
            </CampoForm>
          )}
          {saida === 'juntar' && (
            <>
              <CampoForm label="A outra ficha" required>
                <SeletorPessoa rotulo="A outra ficha" opcoes={outras} valor={outraId} aoMudar={escolherOutra} />
              </CampoForm>
              {outra && (
                <Comparacao
                  sai={ficaEsta ? outra : ficha}
                  fica={ficaEsta ? ficha : outra}
                  aoInverter={() => setFicaEsta(!ficaEsta)}
                />
              )}
            </>
          )}
          {saida === 'apagarTudo' && (
            <CampoForm label="Por que apagar" required hint="Fica na trilha de auditoria, com o seu nome.">
              <CampoTexto value={motivo} maxLength={200} aoMudar={setMotivo} />
            </CampoForm>
          )}
          {falha && <Aviso gravidade="impede">{falha}</Aviso>}
        </div>
      )}
    </Janela>
  )
}
