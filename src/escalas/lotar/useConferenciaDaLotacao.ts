import { onde } from '@nuvem/cliente/banco'
import { useState } from 'react'
import type { Ferias } from '@/afastamentos/tipos'
import { type Dia, ehDiaIso, somarDias } from '@/data/calendario/dias'
import { useDiaVerdadeiro, useHoje } from '@/data/calendario/useHoje'
import { juntarLeituras } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { useTemServidor } from '@/data/offline/useTemServidor'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { useAusencias } from '../agenda/useAusencias'
import { diasAusentes } from '../conferir/ausencias'
import { diasDeVolta, diasTrocadosAgora, motivoParaNaoVoltar } from '../conferir/diasDeVolta'
import { daPessoa } from '../conferir/historicoDaEscala'
import type { ContextoDaMudanca } from '../conferir/liberacoes'
import { useVeredictoLiberado } from '../conferir/useLiberacoesValendo'
import { veredictoVazio } from '../conferir/veredicto'
import { historicoDaJornada } from '../jornada/jornadaPorData'
import { passaAOutroPosto } from '../jornada/lotacoesVividas'
import { avisoDoMesFechado } from '../jornada/trocaDeEscala'
import { faltaEscolherOTurno } from '../jornada/turnosDe12Horas'
import { useMesAnteriorAberto } from '../jornada/useMesAnteriorAberto'
import type { Lotacao, Turno } from '../tipos'
import { expedientesDosPostos } from '../valendo/expedientes'
import { turnosValendo } from '../valendo/turnosValendo'
import type { Cadastros } from './cadastros'
import {
  conferirLotacao,
  jornadaMudou,
  jornadaParaGravar,
  type LotacaoAConferir,
  type PessoaConferida,
} from './conferirLotacao'
import { CONFIRME_O_PASSADO, passadoDaLotacao } from './passado'
import { useMesFechadoDesde } from './useMesFechadoDesde'

export interface LotacaoEmEdicao {
  /** Vazio para quem ainda não tem ficha. */
  funcionarioId: string
  pessoa: PessoaConferida | undefined
  /** Ausente na que nasce. */
  antes?: Lotacao
  /** Como está no formulário; nula enquanto não há o que conferir. */
  depois: LotacaoAConferir | null
  /** Todas as da pessoa. */
  lotacoes: readonly Lotacao[]
  nomeDoPosto: Cadastros['nomeDoPosto']
  contexto: ContextoDaMudanca
  /** O começo do contrato a que a escala pertence; sem ele, a mudança vale de hoje enquanto ninguém escolhe outro dia. */
  desde?: Dia | null
}

const DIAS_DA_CONTA_PARA_TRAS = 14
/** Das passagens da pessoa pelos postos sabe-se sem eles. */
const SEM_POSTOS = expedientesDosPostos({ postos: [], config: null })

function useAgendaDaPessoa(funcionarioId: string, hoje: Dia) {
  const se = (colecao: string) => (funcionarioId ? colecao : semColecao)
  const dela = daPessoa(funcionarioId)
  const turnos = useCollection<Turno>(se('turnos'), dela, onde('data', '>=', somarDias(hoje, -DIAS_DA_CONTA_PARA_TRAS)))
  const ferias = useCollection<Ferias>(se('ferias'), dela)
  const ocorrencias = useAusencias(funcionarioId ? [dela] : null)
  const { carregando, erro } = juntarLeituras(turnos, ferias, ocorrencias)
  // Sem rede confere-se com a cópia do aparelho: a escala também se muda na rua.
  const temServidor = useTemServidor()
  return {
    turnos: turnos.data.filter(t => t.funcionarioId === funcionarioId),
    ferias: ferias.data,
    ocorrencias: ocorrencias.data,
    lendo: temServidor && carregando,
    erro: temServidor ? erro : null,
  }
}

/** Até o contrato começar, a pessoa continua nos dias que aceitou; o posto, que muitas telas leem sem data, só muda para trás. */
const comecoDaMudanca = (desde: Dia | null | undefined, mudaDePosto: boolean, hoje: Dia): Dia =>
  desde && (desde < hoje || !mudaDePosto) ? desde : hoje

/** Tudo o que se pergunta antes de gravar uma lotação: desde quando vale, o que faz ao passado, e o que a lei diz. */
export function useConferenciaDaLotacao(edicao: LotacaoEmEdicao) {
  const { funcionarioId, pessoa, antes, depois, nomeDoPosto, contexto } = edicao
  const proposto = useHoje()
  // O formulário aberto desde a véspera propõe o dia que se viu, mas esse já passou, e o de hoje não é "para a frente".
  const hoje = useDiaVerdadeiro()
  const [diaEscolhido, setAPartirDe] = useState<Dia | null>(null)
  const [confirmado, confirmar] = useState<string | null>(null)
  const agenda = useAgendaDaPessoa(depois ? funcionarioId : '', hoje)

  const mudaDePosto = !!antes && !!depois && passaAOutroPosto(antes, depois.postoId, hoje)
  const mudaAJornada = !!antes && !!depois && jornadaMudou(antes, depois)
  const aPartirDe = diaEscolhido ?? comecoDaMudanca(edicao.desde, mudaDePosto, proposto)
  const troca = antes && (mudaAJornada || mudaDePosto) ? { atual: antes, aPartirDe } : undefined
  // A folha fechada antes do fim do mês não prende ninguém ao posto nos dias que faltam.
  const reescreve = mudaAJornada || aPartirDe < hoje
  const diaFechado = useMesFechadoDesde(reescreve ? troca?.aPartirDe : undefined, hoje, [pessoa])
  const mesAnterior = useMesAnteriorAberto(mudaAJornada)
  const passado =
    mudaAJornada && troca && ehDiaIso(aPartirDe)
      ? passadoDaLotacao({
          antes: troca.atual,
          depois: jornadaParaGravar(depois),
          mesAnteriorAberto: mesAnterior.aberto(pessoa),
          hoje,
          aPartirDe,
          admissao: pessoa?.admissao,
        })
      : null

  const outras = edicao.lotacoes.filter(({ id }) => id !== antes?.id)
  const comHistorico = depois && { ...depois, ...historicoDaJornada(troca?.atual, depois, aPartirDe) }
  const daLei = comHistorico
    ? conferirLotacao({
        antes,
        aPartirDe,
        outras,
        pessoa,
        nomeDoPosto,
        hoje,
        depois: comHistorico,
        turnos: turnosValendo(agenda.turnos, { lotacoes: edicao.lotacoes, pessoas: [], expedientes: SEM_POSTOS }),
        ausentes: diasAusentes(funcionarioId, agenda.ferias, agenda.ocorrencias),
      })
    : veredictoVazio()
  const veredicto = useVeredictoLiberado(daLei, contexto)

  const voltam =
    antes && comHistorico ? diasDeVolta(antes, comHistorico, diasTrocadosAgora(antes, comHistorico, hoje)) : []
  const impedimento =
    (troca && !ehDiaIso(aPartirDe) && `Diga a partir de que dia vale a ${mudaDePosto ? 'mudança' : 'jornada nova'}.`) ||
    (depois && faltaEscolherOTurno(depois, antes)) ||
    avisoDoMesFechado(diaFechado ?? '', true) ||
    (agenda.erro && mensagemDeErro(agenda.erro, 'conferir a semana')) ||
    veredicto.bloqueios[0] ||
    (comHistorico && motivoParaNaoVoltar(pessoa?.nome, comHistorico, voltam, agenda.turnos)) ||
    (passado && passado.chave !== confirmado ? CONFIRME_O_PASSADO : null)
  return {
    ...edicao,
    hoje,
    outras,
    ferias: agenda.ferias,
    veredicto,
    impedimento,
    /** Sem os turnos e as ausências, a soma da semana deixaria passar o que a trava barra. */
    lendo: agenda.lendo,
    /** O que há de passar a valer numa data: a jornada, o posto ou os dois. */
    troca,
    mudaAJornada,
    mudaDePosto,
    setAPartirDe,
    diaFechado,
    passado,
    confirmado,
    confirmar,
    motivoDaDuvida: mesAnterior.motivoDaDuvida,
    /** Depois de salvar ou de desistir: a próxima mudança volta a valer de hoje. */
    recomecar() {
      setAPartirDe(null)
      confirmar(null)
    },
  }
}

export type Conferencia = ReturnType<typeof useConferenciaDaLotacao>
