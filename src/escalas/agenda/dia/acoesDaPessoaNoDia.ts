/*
 * Decides which actions the agenda offers for one person on one day. The request is first reduced
 * by fatosDe to a set of yes/no facts, and each entry of ACOES then tests those facts together
 * with the user's rights in pode. acoesDaPessoaNoDia walks the table in order and returns the
 * entries that pass, so the order of the keys is the order of the result. Nothing is written here;
 * the caller gets keys and texts.
 */
import type { Dia } from '@/data/calendario/dias'
import { deixaAVaga, type PessoaNaCelula } from '../celulas'

export interface DireitosNaAgenda {
  editar: boolean
  marcarFalta: boolean
  aprovarFalta: boolean
  ajustarPonto: boolean
  trocar: boolean
  tirarTurno: boolean
}

interface PessoaNoDia {
  pessoa: PessoaNaCelula
  /** Tem lotação neste posto. */
  lotada: boolean
  faltaPendente: boolean
  /** Já se sabe que veio. */
  jaVeio: boolean
  data: Dia
  hoje: Dia
  pode: DireitosNaAgenda
}

/**
 * Someone reassigned to another posto is not esperada here, yet vagaAberta can still be true for
 * them, because it only excludes those let off for the holiday. An avulso is not fixa even with a
 * lotação. chegou includes today and passou does not, so today is chegou without being passou.
 */
const fatosDe = ({ pessoa, lotada, data, hoje, ...resto }: PessoaNoDia) => {
  const aqui = !pessoa.dispensadaNoFeriado && !pessoa.remanejadaPara
  return {
    ...resto,
    pessoa,
    esperada: aqui && !deixaAVaga(pessoa),
    vagaAberta: !pessoa.dispensadaNoFeriado && deixaAVaga(pessoa),
    fixa: lotada && !pessoa.avulso,
    freelancer: pessoa.vinculo === 'freelancer',
    chegou: data <= hoje,
    passou: data < hoje,
  }
}

interface Acao {
  rotulo: string
  descricao?: string
  /** A de quem trabalha por diária, e não tem folha. */
  descricaoNaDiaria?: string
  perigo?: boolean
  /**
   * May return undefined because some rules end in optional fields of the person; it is read as a
   * plain no.
   */
  quando: (fatos: ReturnType<typeof fatosDe>) => boolean | undefined
}

/**
 * satisfies checks each entry against Acao while keeping the literal keys, from which AcaoNoDia is
 * derived. A new action needs just a new entry here, placed where it should appear in the list.
 */
const ACOES = {
  falta: {
    rotulo: 'Lançar falta',
    descricao: 'Não vem no dia, com o motivo — a vaga abre e a cobertura já vem oferecida.',
    quando: f => f.esperada && f.pode.marcarFalta,
  },
  'folga-no-dia': {
    rotulo: 'Dar folga neste dia',
    descricao:
      'Só este dia: os outros dias da escala não mudam. Se faltar gente no posto, o placar mostra e dá para escalar alguém.',
    quando: f => f.fixa && !f.freelancer && !f.passou && f.esperada && f.pode.editar,
  },
  'aprovar-falta': {
    rotulo: 'Aprovar a falta',
    descricao: 'O motivo lançado passa a valer na folha.',
    quando: f => f.faltaPendente && f.pode.aprovarFalta,
  },
  'recusar-falta': {
    rotulo: 'Recusar a falta',
    descricao: 'O motivo lançado não vale; a folha segue o ponto.',
    descricaoNaDiaria: 'O motivo lançado não vale. Se a pessoa vem, use Desfazer a falta.',
    perigo: true,
    quando: f => f.faltaPendente && f.pode.aprovarFalta,
  },
  cobrir: {
    rotulo: 'Cobrir',
    descricao: 'Escalar alguém no lugar, com os sugeridos.',
    quando: f => f.vagaAberta && f.pode.editar,
  },
  'desfazer-falta': {
    rotulo: 'Desfazer a falta',
    descricao: 'A pessoa vem: volta à escala.',
    // An absence the person announced has no respondidoPelaCentral, so it can be covered but not
    // undone from here.
    quando: f => f.pessoa.estado === 'recusado' && f.pessoa.respondidoPelaCentral && f.pode.marcarFalta,
  },
  presente: {
    rotulo: 'Marcar presente',
    descricao: 'Freelancer não bate ponto.',
    // Once jaVeio is true or the presence is confirmed there is nothing left to mark, so the
    // action goes away.
    quando: f =>
      f.freelancer && f.chegou && f.esperada && !f.jaVeio && f.pessoa.presenca !== 'confirmada' && f.pode.editar,
  },
  'ajustar-ponto': {
    rotulo: 'Ajustar o ponto do dia',
    descricao: 'Sem batida? O ajuste é no espelho da pessoa, com o motivo — é o que vale na folha.',
    quando: f => !f.freelancer && f.chegou && f.esperada && f.pode.ajustarPonto,
  },
  trocar: {
    rotulo: 'Trocar com colega',
    descricao: 'Permuta ou repasse do plantão, com o motivo.',
    quando: f => f.fixa && !f.freelancer && f.pode.trocar,
  },
  remanejar: {
    rotulo: 'Remanejar para outro posto',
    descricao: 'Por um período, com volta automática.',
    quando: f => f.fixa && !f.freelancer && f.pode.editar,
  },
  editar: { rotulo: 'Editar a jornada', quando: f => f.fixa && f.pode.editar },
  transferir: { rotulo: 'Transferir de posto', quando: f => f.fixa && f.pode.editar },
  'escala-do-mes': {
    rotulo: 'Escala do mês',
    descricao: 'Imprimir ou enviar (PDF, WhatsApp, e-mail) a escala desta pessoa.',
    quando: f => f.fixa || f.freelancer,
  },
  'tirar-do-posto': { rotulo: 'Tirar do posto', perigo: true, quando: f => f.fixa && f.pode.editar },
  'tirar-avulso': { rotulo: 'Tirar deste dia', perigo: true, quando: f => f.pessoa.avulso && f.pode.tirarTurno },
} satisfies Record<string, Acao>

export type AcaoNoDia = keyof typeof ACOES

type AcaoOferecida = Pick<Acao, 'rotulo' | 'descricao' | 'perigo'> & { acao: AcaoNoDia }

export function acoesDaPessoaNoDia(pessoaNoDia: PessoaNoDia): AcaoOferecida[] {
  const fatos = fatosDe(pessoaNoDia)
  // quando and descricaoNaDiaria are taken out so they don't leak into the result. descricao is
  // placed after the spread to override the one in textos: a freelancer gets the daily-rate
  // wording where there is one and the common wording otherwise.
  return Object.entries<Acao>(ACOES).flatMap(([acao, { quando, descricaoNaDiaria, ...textos }]) => {
    const descricao = (fatos.freelancer && descricaoNaDiaria) || textos.descricao
    return quando(fatos) ? { acao: acao as AcaoNoDia, ...textos, descricao } : []
  })
}
