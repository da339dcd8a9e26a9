/*
 * Draws the window in which the user picks what to send to eSocial for one person, fills in the
 * few fields that choice needs and sees the result. The person's situation gives a mode, the mode
 * gives the choices, and the chosen one sets the fields, the button and the check made before
 * sending. The request itself is made by enviarPelaFicha, whose lines return to the state and
 * appear as notices above the form. Cancelling has a path of its own, with a plan computed
 * beforehand that shows its effects and may block the button.
 */
import { useState } from 'react'
import { nomeDoAmbiente } from '@/cadastro/esocial/ambiente'
import { MINIMO_DO_MOTIVO } from '@/cadastro/esocial/situacoes'
import type { Funcionario } from '@/cadastro/tipos'
import { hoje } from '@/data/calendario/fuso'
import { mesBr } from '@/data/calendario/textos'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { CartoesDeOpcao } from '@/data/ui/formulario/CartoesDeOpcao'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { GradeDoFormulario } from '@/data/ui/formulario/secoes'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { BotaoCancelar } from '@/data/ui/janelas/BotaoCancelar'
import { Janela } from '@/data/ui/janelas/Janela'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { matriculaNoEsocial } from '../../admissao/contrato'
import { ListaDePendencias } from '../../central/ListaDePendencias'
import { rotuloDoEvento } from '../../vocabulario'
import { planoDoCancelamentoDaContratacao } from '../contratacao/planos'
import { Coluna, Notas, Travas } from '../pecas'
import { usePedido } from '../usePedido'
import { usePendenciasDaAdmissao } from '../usePendenciasDaAdmissao'
import { type PropsDaPessoa, useFechamentos, usePessoaNoEsocial } from '../usePessoaNoEsocial'
import {
  type CamposDoEnvio,
  type EscolhaDaFicha,
  enviarPelaFicha,
  errosDoEnvio,
  type LinhaDoResultado,
} from './enviarPelaFicha'
import { situacaoDaPessoaNoEsocial } from './situacaoDaFichaNoEsocial'

/**
 * The key's prefix matters: the form gives a date field to keys starting with "dt", such as
 * dtTransf, and a text field to the others.
 */
type Campo = [campo: keyof CamposDoEnvio, rotulo: string]

/**
 * This table drives the cards, the main button and the form. A choice with an empty campos, like
 * the plain admission, shows no input of its own.
 */
const ESCOLHAS: Record<EscolhaDaFicha, { titulo: string; ajuda: string; botao: string; campos: Campo[] }> = {
  admissao: { titulo: 'Admissão', ajuda: 'Foi contratada por esta empresa.', botao: 'Gerar a admissão', campos: [] },
  transferencia: {
    titulo: 'Veio transferida',
    ajuda: 'De outra empresa do grupo, sem rescisão.',
    botao: 'Gerar a admissão',
    campos: [
      ['cnpjAnterior', 'CNPJ da empresa de onde veio'],
      ['matriculaAnterior', 'Matrícula que tinha lá'],
      ['dtTransf', 'Dia da transferência'],
    ],
  },
  'outro-sistema': {
    titulo: 'Já está no governo',
    ajuda: 'O sistema anterior mandou a admissão.',
    botao: 'Ligar a ficha',
    campos: [
      ['matricula', 'Matrícula no eSocial'],
      ['recibo', 'Recibo da admissão (se tiver)'],
    ],
  },
  alteracao: {
    titulo: 'Alteração',
    ajuda: 'Mudaram os dados pessoais ou o contrato.',
    botao: 'Enviar a alteração',
    campos: [['dtAlteracao', 'A alteração vale a partir de']],
  },
  cancelar: {
    titulo: 'Cancelar a contratação',
    ajuda: 'A pessoa nunca chegou a trabalhar.',
    botao: 'Cancelar a contratação',
    campos: [['motivo', 'Motivo (vai nas exclusões e na trilha)']],
  },
}

/**
 * The first choice of each mode is the one preselected when nothing else was asked for. The mode
 * 'ver' offers none, which leaves the window with its sentence and a close button.
 */
const DO_MODO: Record<string, EscolhaDaFicha[]> = {
  admissao: ['admissao', 'transferencia', 'outro-sistema'],
  alteracao: ['alteracao', 'cancelar'],
  ver: [],
}

const GRAVIDADES = { ok: 'certo', neutro: 'info', erro: 'impede' } as const

/**
 * Every field starts as text, never undefined, because the inputs and the checks work on strings.
 * What the record already knows about a transfer or an outside admission comes filled in, and the
 * alteration date starts as today.
 */
const camposDaFicha = (f: Funcionario): CamposDoEnvio => ({
  cnpjAnterior: f.esocial?.transferencia?.cnpjAnterior ?? '',
  matriculaAnterior: f.esocial?.transferencia?.matriculaAnterior ?? '',
  dtTransf: f.esocial?.transferencia?.dtTransf ?? '',
  matricula: matriculaNoEsocial(f) ?? '',
  recibo: f.esocial?.admissaoNoGoverno?.recibo ?? '',
  dtAlteracao: hoje(),
  motivo: '',
})

function FaltasDaAdmissao({ pessoa: { ficha, empresa, ambiente } }: PropsDaPessoa) {
  // The check runs on the record as it was given to the window, not on the fields typed in it.
  const { conferir, carregando, erro } = usePendenciasDaAdmissao(empresa, ambiente, ficha.id)
  if (erro) return <ErroComTentar mensagem={mensagemDeErro(erro, 'conferir o que falta na admissão')} />
  return carregando ? <Esqueleto linhas={2} /> : <ListaDePendencias pendencias={conferir(ficha).pendencias} />
}

function PreviaDoCancelamento({ plano }: { plano: ReturnType<typeof planoDoCancelamentoDaContratacao> }) {
  // A blocked plan shows only what blocks it, since its steps will not be carried out.
  if (plano.travas.length) return <Travas travas={plano.travas} />
  // The exclusions are numbered in the plan's order, from 1. When the month cannot be formatted,
  // the raw competencia is shown.
  const notas = [
    plano.descartar.length > 0 && `Saem da fila ${plano.descartar.length} evento(s) que nunca foram aceitos.`,
    ...plano.excluir.map(
      ({ codigo, competencia }, i) =>
        `${i + 1}ª exclusão: ${rotuloDoEvento(codigo)} de ${mesBr(competencia) || competencia}.`,
    ),
    plano.fichaCancelaJa && 'Nada foi aceito pelo governo: a ficha passa agora a "contratação cancelada".',
  ]
  // Conditions that do not hold leave false in the list, and the filter drops them so that only
  // sentences reach Notas.
  return <Notas notas={notas.filter(nota => typeof nota === 'string')} />
}

interface Props {
  f: Funcionario
  situacaoInicial?: EscolhaDaFicha
  aoFechar: () => void
}

export function JanelaDoEnvio({ f, situacaoInicial, aoFechar }: Props) {
  const pessoa = usePessoaNoEsocial(f)
  const { data: fechamentos } = useFechamentos(f.empresaId)
  const [escolhida, setEscolhida] = useState(situacaoInicial)
  // The fields are read from the record once, when the window mounts. If the record changes while
  // it is open, the typed values are not overwritten.
  const [campos, setCampos] = useState(() => camposDaFicha(f))
  const [linhas, setLinhas] = useState<LinhaDoResultado[]>([])
  const { ocupado, pedir } = usePedido()
  const { ambiente, carregando, erro } = pessoa
  const { modo, frase } = situacaoDaPessoaNoEsocial(pessoa)
  // While any of these holds there are no choices, and with no choice the window has no main
  // button either.
  const parada = carregando || erro || ambiente === 'desligado' || f.contratacaoCancelada
  // The choice asked for by the opener is added even if the mode does not list it, and the Set
  // removes the repetition. Mode 'alteracao' opened with 'alteracao' still gives two cards; mode
  // 'ver' opened with 'cancelar' gives one.
  const opcoes = parada ? [] : [...new Set([...DO_MODO[modo]!, ...(situacaoInicial ? [situacaoInicial] : [])])]
  // The selection is looked up again on each render. If the events change and the selected card is
  // no longer offered, the first one takes its place, and with no options escolha is undefined.
  const escolha = opcoes.find(opcao => opcao === escolhida) ?? opcoes[0]
  // For any choice but cancelling this is false, which also turns off the preview, the lock and
  // the danger colour of the button.
  const plano = escolha === 'cancelar' && planoDoCancelamentoDaContratacao({ ...pessoa, fechamentos })
  // The reason is measured without its outer spaces, so blanks alone do not unlock the button.
  const travado = plano && (plano.travas.length > 0 || campos.motivo.trim().length < MINIMO_DO_MOTIVO)
  const mudar = (campo: string, valor: string) => setCampos(atuais => ({ ...atuais, [campo]: valor }))
  // The errors belong to the current choice: changing card changes which fields are demanded,
  // although the typed values are kept.
  const { erros, cobrarErros } = useErrosDoFormulario(() =>
    escolha ? errosDoEnvio(escolha, { ficha: f, campos }) : {},
  )
  // Nothing is requested while the form has errors to show.
  const enviar = async () =>
    !cobrarErros() &&
    pedir(async () => {
      // The earlier result leaves before the new request, so that a failure is not shown next to
      // lines from a previous attempt.
      setLinhas([])
      const resultado = await enviarPelaFicha(escolha!, { ficha: f, ambiente, campos })
      setLinhas(resultado.linhas)
      return resultado.aviso
    })
  // Once there are result lines, alterada is false, as the typed values have already been used.
  // Until then it is undefined and the decision stays with Janela.
  return (
    <Janela
      open
      size="lg"
      title="Enviar ao eSocial"
      subtitulo={`${f.nome} · ${nomeDoAmbiente(ambiente)}`}
      alterada={linhas.length ? false : undefined}
      aoFechar={aoFechar}
      footer={!escolha && <BotaoCancelar>Fechar</BotaoCancelar>}
      sair="Fechar"
      principal={
        escolha && {
          rotulo: ESCOLHAS[escolha].botao,
          fazendo: 'Pedindo…',
          gravando: ocupado,
          disabled: travado,
          variante: plano ? 'perigo' : 'primario',
          aoClicar: enviar,
        }
      }
    >
      <Coluna>
        {carregando ? (
          <Esqueleto linhas={4} />
        ) : (
          <p>{erro ? mensagemDeErro(erro, 'ler o eSocial desta pessoa') : frase}</p>
        )}
        {linhas.map(({ codigo, rotulo, texto, tom }) => (
          <Aviso key={codigo} gravidade={GRAVIDADES[tom]} papel="status">
            <b>{rotulo}</b>: {texto}
          </Aviso>
        ))}
        {escolha && (
          <>
            <CartoesDeOpcao
              rotulo="O que enviar"
              valor={escolha}
              opcoes={opcoes.map(valor => ({ valor, ...ESCOLHAS[valor] }))}
              aoMudar={setEscolhida}
            />
            {plano && <PreviaDoCancelamento plano={plano} />}
            <GradeDoFormulario>
              {ESCOLHAS[escolha].campos.map(([campo, rotulo]) => (
                <CampoForm key={campo} label={rotulo} error={erros[campo]}>
                  {campo.startsWith('dt') ? (
                    <CampoData value={campos[campo]} aoMudar={dia => mudar(campo, dia)} />
                  ) : (
                    <CampoTexto value={campos[campo]} aoMudar={texto => mudar(campo, texto)} />
                  )}
                </CampoForm>
              ))}
            </GradeDoFormulario>
            {(escolha === 'admissao' || escolha === 'transferencia') && <FaltasDaAdmissao pessoa={pessoa} />}
          </>
        )}
      </Coluna>
    </Janela>
  )
}
