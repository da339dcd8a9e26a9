import { iguais } from '@nuvem/comum/consulta'
import { formatarCpf } from '@/data/texto/documento'
import { linhasDeCobrancaDoEvento } from '../noite/contasDaNoite'
import { chegouDepoisDe } from '../quandoChegou'
import { ressalvaDoReconhecimento, semOReconhecimento } from '../semOReconhecimento'
import type {
  AssinaturaDaCasa,
  AssinaturaDaEmpresaNoTermo,
  EmissoraNoPapel,
  Evento,
  PessoaNoTermo,
  ResumoDoTermo,
} from '../tipos'
import type { PresencaDeEvento } from '../tiposDaNoite'
import { horaCurta } from './assinaturaDaEmpresa'
import { protocoloDeIntegridade } from './protocoloDeIntegridade'

/** O termo como o vê quem assina e quem imprime. */
export interface TermoDoEvento {
  emissora: EmissoraNoPapel
  cor: string
  logo: string | null
  localNome: string
  nomeEvento: string
  data: string
  horaInicio: string
  horaFim: string
  equipe: PessoaNoTermo[]
  /** Trabalharam, mas só se soube depois de a casa assinar: o que ela aceitou não as conta. */
  chegaramDepois: PessoaNoTermo[]
  /** Como está agora quem a casa assinou com outro horário. */
  mudaramDepois: PessoaNoTermo[]
  resumo: ResumoDoTermo | null
  hash: string
  assinaturaLocal: AssinaturaDaCasa | null
  assinaturaEmpresa: AssinaturaDaEmpresaNoTermo | null
}

/** Quem a porta não reconheceu, se alguém: a casa não pode assinar que sim. */
export const ressalvaDoTermo = (equipe: readonly PessoaNoTermo[]): string =>
  ressalvaDoReconhecimento(equipe.map(({ lancada, semORosto }) => (lancada ? 'coordenacao' : semORosto)))

/** O papel assinado fica como estava, e diz o que se soube depois; vazio, se nada. */
export function ressalvaDoQueVeioDepois({
  chegaramDepois,
  mudaramDepois,
}: Pick<TermoDoEvento, 'chegaramDepois' | 'mudaramDepois'>): string {
  const lista = (pessoas: readonly PessoaNoTermo[], dizer: (pessoa: PessoaNoTermo) => string) =>
    pessoas.map(pessoa => `${pessoa.nome} (${pessoa.funcao}, ${dizer(pessoa)})`).join('; ')
  const chegou = lista(chegaramDepois, ({ entrada }) => `entrada às ${horaCurta(entrada)}`)
  const mudou = lista(mudaramDepois, pessoa => `${horaCurta(pessoa.entrada)} → ${saidaEmPalavras(pessoa)}`)
  return [
    chegou && `Só chegou depois da assinatura, e não está no que a casa assinou: ${chegou}.`,
    mudou && `Mudou depois da assinatura, e acima está o que a casa assinou. Agora: ${mudou}.`,
  ]
    .filter(Boolean)
    .join(' ')
}

export const saidaEmPalavras = ({ saida, saidaJustificada }: PessoaNoTermo): string =>
  saidaJustificada ? 'saída justificada' : horaCurta(saida)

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
  return assinaturaLocal ? assinaturaResumo : resumoDoTermo(evento, presencas)
}

function pessoaNoTermo(p: PresencaDeEvento): PessoaNoTermo {
  const como = semOReconhecimento(p)
  return {
    nome: p.prestadorNome,
    ...(p.cpf && { cpf: formatarCpf(p.cpf) }),
    funcao: p.funcao,
    entrada: p.entradaEm,
    saida: p.saidaEm ?? null,
    saidaJustificada: !p.saidaEm && !!p.saidaJustificada,
    ...(como === 'coordenacao' ? { lancada: true } : como && { semORosto: como }),
  }
}

export const equipeNoTermo = (presencas: readonly PresencaDeEvento[]): PessoaNoTermo[] =>
  presencas.toSorted((a, b) => (a.entradaEm < b.entradaEm ? -1 : 1)).map(pessoaNoTermo)

// Como se soube de alguém não muda sem o horário dela.
const nomeETrabalho = ({ semORosto: _, ...pessoa }: PessoaNoTermo) => pessoa
const trabalhoDe = ({ nome: _, cpf, semORosto, ...trabalho }: PessoaNoTermo) => trabalho

/** Duas fichas que se juntam mudam o nome de quem trabalhou, e não o que a casa assinou. */
function quemMudou(era: readonly PessoaNoTermo[], agora: readonly PessoaNoTermo[]): PessoaNoTermo[] {
  const semPar = (daqui: readonly PessoaNoTermo[], dali: readonly PessoaNoTermo[]) =>
    daqui.filter(pessoa => !dali.some(outra => iguais(nomeETrabalho(pessoa), nomeETrabalho(outra))))
  const eram = semPar(era, agora).map(trabalhoDe)
  return semPar(agora, era).filter(pessoa => !eram.some(trabalho => iguais(trabalho, trabalhoDe(pessoa))))
}

/** `assinada`: a equipe como a casa a leu. Dos termos de antes de ela se guardar, vale a de agora. */
export function termoDaNoite(
  evento: Evento,
  presencas: readonly PresencaDeEvento[],
  emitente: Pick<TermoDoEvento, 'emissora' | 'cor' | 'logo'>,
  assinada?: PessoaNoTermo[],
): TermoDoEvento {
  const chegouDepois = (p: PresencaDeEvento) => chegouDepoisDe(p, evento.assinaturaLocal?.em)
  const deAgora = equipeNoTermo(presencas.filter(p => !chegouDepois(p)))
  const equipe = assinada ?? deAgora
  return {
    ...emitente,
    localNome: evento.localNome,
    nomeEvento: evento.nome,
    data: evento.data,
    horaInicio: evento.horaInicio,
    horaFim: evento.horaFim,
    equipe,
    chegaramDepois: equipeNoTermo(presencas.filter(chegouDepois)),
    mudaramDepois: quemMudou(equipe, deAgora),
    resumo: resumoQueVale(evento, presencas),
    hash: evento.assinaturaLocal?.hash || protocoloDeIntegridade(evento, presencas),
    assinaturaLocal: evento.assinaturaLocal ?? null,
    assinaturaEmpresa: evento.assinaturaEmpresa ?? null,
  }
}
