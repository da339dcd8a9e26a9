import { formatarCpf } from '@/data/texto/documento'
import { chegouDepoisDe } from '@/noites/quandoChegou'
import type { PresencaDeEvento } from '@/noites/tipos'
import { linhasDeCobrancaDoEvento } from '../noite/contasDaNoite'
import type { AssinaturaDaCasa, AssinaturaDaEmpresaNoTermo, Evento, ResumoDoTermo } from '../tipos'
import { horaCurta } from './assinaturaDaEmpresa'
import { protocoloDeIntegridade } from './protocoloDeIntegridade'

export interface PessoaNoTermo {
  nome: string
  cpf?: string
  funcao: string
  entrada: string
  saida: string | null
  saidaJustificada: boolean
  /** Não passou pela porta: a coordenação escreveu a hora. */
  lancada?: true
}

/** O termo como o vê quem assina e quem imprime. */
export interface TermoDoEvento {
  empresa: string
  cor: string
  logo: string | null
  emissor: { cnpj?: string; endereco?: string } | null
  localNome: string
  nomeEvento: string
  data: string
  horaInicio: string
  horaFim: string
  equipe: PessoaNoTermo[]
  /** Trabalharam, mas só se soube depois de a casa assinar: o que ela aceitou não as conta. */
  chegaramDepois: PessoaNoTermo[]
  resumo: ResumoDoTermo | null
  hash: string
  assinaturaLocal: AssinaturaDaCasa | null
  assinaturaEmpresa: AssinaturaDaEmpresaNoTermo | null
}

/** Quem não foi reconhecido na porta, se alguém: a casa não pode assinar que foi. */
export function ressalvaDasLancadas(equipe: readonly PessoaNoTermo[]): string {
  const lancadas = equipe.filter(({ lancada }) => lancada).length
  return lancadas ? `, exceto para ${lancadas} pessoa(s), com o horário lançado pela coordenação` : ''
}

/** O papel assinado fica como estava, e diz quem lhe falta; vazio, se ninguém. */
export const ressalvaDosQueChegaramDepois = ({ chegaramDepois }: Pick<TermoDoEvento, 'chegaramDepois'>): string =>
  chegaramDepois.length
    ? `Só chegou depois da assinatura, e não está no que a casa assinou: ${chegaramDepois.map(p => `${p.nome} (${p.funcao}, entrada às ${horaCurta(p.entrada)})`).join('; ')}.`
    : ''

/** Vai com a assinatura: o servidor confere que ainda é isto. */
export const oQueLeuNo = ({ hash, resumo }: TermoDoEvento) => ({
  hash,
  totalCentavos: resumo?.totalGeralCentavos ?? null,
})

export function resumoDoTermo(evento: Evento, presencas: readonly PresencaDeEvento[]): ResumoDoTermo {
  const { linhas, totalCentavos, totalPessoas } = linhasDeCobrancaDoEvento(evento, presencas)
  return {
    porFuncao: linhas.map(({ funcao, rotulo, qtd, unitCentavos, totalCentavos: total }) => ({
      funcao: rotulo ? `${funcao} · ${rotulo}` : funcao,
      qtd,
      unitCentavos,
      totalCentavos: total,
    })),
    totalGeralCentavos: totalCentavos,
    totalPessoas,
  }
}

/** O que a casa aceitou não muda mais; até lá, o resumo segue a noite, e quem assina vê o que se vai cobrar. */
const resumoQueVale = (evento: Evento, presencas: readonly PresencaDeEvento[]): ResumoDoTermo | null => {
  const { assinaturaLocal, assinaturaResumo } = evento
  if (!assinaturaResumo) return null
  // Os aceitos há mais tempo não diziam quantas pessoas eram.
  return assinaturaLocal
    ? { ...assinaturaResumo, totalPessoas: assinaturaResumo.totalPessoas ?? assinaturaLocal.totalConferido }
    : resumoDoTermo(evento, presencas)
}

const pessoaNoTermo = (p: PresencaDeEvento): PessoaNoTermo => ({
  nome: p.prestadorNome,
  ...(p.cpf && { cpf: formatarCpf(p.cpf) }),
  funcao: p.funcao,
  entrada: p.entradaEm,
  saida: p.saidaEm,
  saidaJustificada: !p.saidaEm && !!p.saidaJustificada,
  ...(p.lancadaPelaCoordenacao && { lancada: true }),
})

interface Emitente {
  empresa: string
  cor: string
  logo: string | null
  emissor: TermoDoEvento['emissor']
}

export function termoDaNoite(
  evento: Evento,
  presencas: readonly PresencaDeEvento[],
  emitente: Emitente,
): TermoDoEvento {
  const emOrdem = presencas.toSorted((a, b) => (a.entradaEm < b.entradaEm ? -1 : 1))
  const depois = emOrdem.filter(p => chegouDepoisDe(p, evento.assinaturaLocal?.em))
  return {
    ...emitente,
    localNome: evento.localNome,
    nomeEvento: evento.nome,
    data: evento.data,
    horaInicio: evento.horaInicio,
    horaFim: evento.horaFim,
    equipe: emOrdem.filter(p => !depois.includes(p)).map(pessoaNoTermo),
    chegaramDepois: depois.map(pessoaNoTermo),
    resumo: resumoQueVale(evento, presencas),
    hash: evento.assinaturaLocal?.hash || protocoloDeIntegridade(evento, presencas),
    assinaturaLocal: evento.assinaturaLocal ?? null,
    assinaturaEmpresa: evento.assinaturaEmpresa ?? null,
  }
}
