/*
 * Creates a lotação for a person at a post, suggesting the jornada from the post and the existing
 * scales. State holds the explicit choices; each render completes them through jornadaSugerida
 * into nova, which feeds the fields, the calendar, the check and finally lotar. For someone who
 * already had a scale, it also asks since when the person works at this post, and a closed month
 * reached by that day blocks the creation.
 */
import { useState } from 'react'
import { hoje as diaDeHoje } from '@/data/calendario/fuso'
import { useHoje } from '@/data/calendario/useHoje'
import { useToast } from '@/data/ui/avisos/toasts'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { Janela } from '@/data/ui/janelas/Janela'
import { motivoDoErro } from '@/sessao/erros/frases'
import { JA_ESTA_NO_POSTO, jaEstaNoPosto, lotacaoEmVigor } from '../jornada/lotacao'
import { alternarFolga } from '../jornada/textosDaEscala'
import { avisoDoMesFechado } from '../jornada/trocaDeEscala'
import { CalendarioDaLotacao } from './CalendarioDaLotacao'
import { ComOsCadastros } from './ComOsCadastros'
import { AvisoDoMesFechado, ConferenciaDaLotacao } from './ConferenciaDaLotacao'
import type { Cadastros } from './cadastros'
import { CampoDoPosto, CamposDaJornada, ErroNoRodape } from './campos'
import { faltaNoHorario, faltaNoPadrao } from './conferirLotacao'
import {
  erroNoPostoDesde,
  jaTinhaEscala,
  jornadaSugerida,
  lotacaoNaReserva,
  lotar,
  type NovaLotacao,
  turnosDoPosto,
} from './novaLotacao'
import { PadraoDaLotacao } from './PadraoDaLotacao'
import { SeletorDeQuemLotar } from './SeletorDeQuemLotar'
import { useDireitosNasEscalas } from './useCadastros'
import { useConferenciaDaLotacao } from './useConferenciaDaLotacao'
import { useMesFechadoDesde } from './useMesFechadoDesde'

interface Props {
  postoId?: string
  aoFechar: () => void
  /** O que dizer depois de criar, no lugar do recado da tela de escalas. */
  recado?: (nome: string | undefined, postoNome: string) => string
}

/**
 * The reserve wins over the other two cases: someone leaving it gets that question even if
 * noutroPosto is true. Otherwise the wording depends on whether another lotação is in force,
 * because the days then count together instead of leaving a gap.
 */
function perguntaDesdeQuando(daReserva: boolean, noutroPosto: boolean): { label: string; hint: string } {
  if (daReserva)
    return {
      label: 'Deixa a reserva técnica em',
      hint: 'Até à véspera, o ponto e a folha contam os dias dela na reserva.',
    }
  return noutroPosto
    ? {
        label: 'Também trabalha neste posto desde',
        hint: 'A partir deste dia, o ponto e a folha contam os dois postos juntos.',
      }
    : {
        label: 'Trabalha neste posto desde',
        hint: 'Entre um posto e o outro, só dão vales os dias em que bateu o ponto.',
      }
}

function Formulario({ postoId: postoInicial = '', aoFechar, recado, cadastros }: Props & { cadastros: Cadastros }) {
  const hoje = useHoje()
  // Read again at every render, apart from the hook's value. It bounds the date field and decides
  // whether a day has to be sent, while hoje feeds the suggestion and the calendar.
  const verdadeiro = diaDeHoje()
  const notificar = useToast()
  const pode = useDireitosNasEscalas()
  // Só o que a pessoa escolheu: o resto acompanha o posto e quem já está nele.
  const [escolhas, setEscolhas] = useState<NovaLotacao>({ funcionarioId: '', postoId: postoInicial })
  const [erro, setErro] = useState('')
  const { gravar, gravando: salvando } = useGravacao({
    frase: falha => `Não consegui criar a escala: ${motivoDoErro(falha)}. Nada foi gravado.`,
    mostrarErro: setErro,
  })
  // A field set to undefined returns to the suggestion, which is how the resets in the form below
  // work.
  function mudar(mudanca: Partial<NovaLotacao>) {
    setErro('')
    setEscolhas(atuais => ({ ...atuais, ...mudanca }))
  }

  const { funcionarioId, postoId } = escolhas
  // The suggestion is spread last, so its fields win over the raw choices. It receives escolhas
  // for that reason: jornadaSugerida itself has to respect what was chosen.
  const nova = { ...escolhas, ...jornadaSugerida(cadastros.postoDe(postoId), escolhas, cadastros.escalas, hoje) }
  const pessoa = cadastros.pessoaDe(funcionarioId)
  const daReserva = lotacaoNaReserva(nova, cadastros)
  const tinhaEscala = jaTinhaEscala(nova, cadastros, hoje)
  const noutroPosto = cadastros.lotacoesDe(funcionarioId).some(lotacaoEmVigor)
  // Example with the 10th as today: untouched, the field shows the 10th and nothing is sent; with
  // the 8th chosen, the 8th is sent. If hoje still says the 10th when the true day is the 11th,
  // the 10th on screen is sent explicitly.
  const desde = escolhas.noPostoDesde ?? hoje
  // A que não o diz vale do dia em que se grava, que já pode ser outro.
  const noPostoDesde = tinhaEscala && desde !== verdadeiro ? desde : undefined
  const diaFechado = useMesFechadoDesde(noPostoDesde, verdadeiro, [pessoa])
  // The check pauses while saving, because the new lotação may already be in the list and would be
  // compared with itself. The reserve lotação is left out by object identity, so daReserva must be
  // the same object that lotacoesDe returns.
  const conferencia = useConferenciaDaLotacao({
    funcionarioId,
    pessoa,
    depois: funcionarioId && postoId && !salvando ? nova : null,
    lotacoes: cadastros.lotacoesDe(funcionarioId).filter(lotacao => lotacao !== daReserva),
    nomeDoPosto: cadastros.nomeDoPosto,
    contexto: cadastros.contextoDe(postoId),
  })

  // An empty post and a post the person already holds share one field, so the duplicate check runs
  // only once a post is chosen.
  const { erros, cobrarErros } = useErrosDoFormulario(() => ({
    funcionarioId: !funcionarioId && 'Escolha a pessoa.',
    postoId: postoId
      ? jaEstaNoPosto(nova, cadastros.lotacoesDe(funcionarioId)) && JA_ESTA_NO_POSTO
      : 'Escolha o posto.',
    horario: faltaNoHorario(nova),
    padrao: faltaNoPadrao(nova, hoje),
    desde: erroNoPostoDesde(noPostoDesde, verdadeiro),
  }))

  // Blocks are tried in order, field errors, closed month, then the check's impediment, and the
  // first one stops the creation before anything is written.
  async function criar() {
    if (cobrarErros()) return
    if (diaFechado) return setErro(avisoDoMesFechado(diaFechado, true) ?? '')
    if (conferencia.impedimento) return setErro(conferencia.impedimento)
    const criou = await gravar(async () => {
      // A lotação aparece na lista antes da resposta, e a sugestão já contaria com ela.
      setEscolhas(nova)
      // noPostoDesde replaces the raw choice inside nova, so a day equal to today, or one left
      // over when no question applies, goes out as undefined.
      const { aviso } = await lotar({ ...nova, noPostoDesde }, cadastros, pode.gravarPeriodo)
      const feito = recado?.(pessoa?.nome, cadastros.postoDe(postoId)?.nome ?? '')
      // The lotação exists even when lotar returns an aviso; the error style draws attention to
      // the warning, and the window still closes. The caller's recado, when given, replaces the
      // standard sentence in both cases.
      if (aviso) notificar(`${feito ?? 'Escala criada.'} ${aviso}`, 'error')
      else notificar(feito ?? `Escala de ${pessoa?.nome || 'a pessoa'} criada.`)
      return ''
    })
    if (criou) aoFechar()
  }

  // Choosing another person clears noPostoDesde, since the day answered for one does not apply to
  // the next. Changing the type of jornada clears diaBase and diasFolga, so both are suggested
  // again for the new type.
  return (
    <Janela
      open
      size="xl"
      title="Nova escala"
      aoFechar={aoFechar}
      footer={<ErroNoRodape erro={erro} />}
      principal={{ rotulo: 'Criar a escala', gravando: salvando, disabled: conferencia.lendo, aoClicar: criar }}
    >
      <div className="grid gap-6 lg:grid-cols-2">
        <div className="flex min-w-0 flex-col gap-4">
          <SeletorDeQuemLotar
            rotulo="Pessoa"
            cadastros={cadastros}
            valor={funcionarioId}
            erro={erros.funcionarioId}
            aoMudar={id => mudar({ funcionarioId: id, noPostoDesde: undefined })}
          />
          <CampoDoPosto
            cadastros={cadastros}
            valor={postoId}
            erro={erros.postoId}
            aoMudar={id => mudar({ postoId: id })}
          />
          {tinhaEscala && (
            <CampoForm {...perguntaDesdeQuando(!!daReserva, noutroPosto)} error={erros.desde} className="w-72">
              <CampoData value={desde} max={verdadeiro} aoMudar={dia => mudar({ noPostoDesde: dia })} />
            </CampoForm>
          )}
          <AvisoDoMesFechado dia={diaFechado} />
          <CamposDaJornada
            jornada={nova}
            turnosDoPosto={turnosDoPosto(cadastros.postoDe(postoId), nova.tipoJornada)}
            erroNoHorario={erros.horario}
            aoMudar={mudar}
            aoMudarOTipo={tipo => mudar({ tipoJornada: tipo, diaBase: undefined, diasFolga: undefined })}
          />
          <PadraoDaLotacao jornada={nova} hoje={hoje} erro={erros.padrao} aoMudar={mudar} />
        </div>
        <div className="flex min-w-0 flex-col gap-3">
          <CalendarioDaLotacao
            jornada={nova}
            ferias={conferencia.ferias}
            hoje={hoje}
            aoTocar={dia => {
              // Just these two fields become choices. Passing on the whole result would also pin
              // anything else it carries, which would then stop following the post.
              const { diaBase, diasFolga } = alternarFolga(nova, dia)
              mudar({ diaBase, diasFolga })
            }}
          />
          <ConferenciaDaLotacao conferencia={conferencia} />
        </div>
      </div>
    </Janela>
  )
}

/**
 * Formulario is rendered with the registers in hand, so its first suggestion is already computed
 * from them.
 */
export const JanelaDeNovaLotacao = (props: Props) => (
  <ComOsCadastros aoFechar={props.aoFechar}>
    {cadastros => <Formulario {...props} cadastros={cadastros} />}
  </ComOsCadastros>
)
