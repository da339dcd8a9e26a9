/*
 * Writes changes to many records, or concludes a single exit, and turns the outcome into a notice
 * for the user instead of an exception. Salaries go in two steps: proposals are worked out without
 * writing, then saved. That saving stops at the first real failure, while bulk deletion and
 * dismissal note the failure and move on. Records are written one at a time, so what was done
 * before a stop stays done and can be counted.
 */
import { ehTrocaVencida } from '@nuvem/comum/escrita'
import type { Dia } from '@/data/calendario/dias'
import { updateItem } from '@/data/gravacao/itens'
import { trocar } from '@/data/gravacao/mudancasDaEdicao'
import { assumirRecusa } from '@/data/offline/pendencias'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { procurarCargo } from '../cargos'
import { type AvisoDaAcao, avisoDaSaida, fraseDeQuemSegueNoPosto } from '../saida/avisoDaSaida'
import { desligarFicha, excluirFicha, FichaComHistoricoError, type SaidaDaPessoa } from '../saida/fichaDeColaborador'
import { estaAtiva, ultimoDiaAteHoje } from '../situacaoDaPessoa'
import type { Cargo, Funcionario } from '../tipos'
import { naoEhFreelancer } from '../vinculo'

/**
 * The reserve text serves both for thrown values that are not an `Error` and for errors with an
 * empty message, since `||` skips the empty string too.
 */
const mensagemPropria = (erro: unknown, reserva: string): string => (erro instanceof Error && erro.message) || reserva
const emLista = (nomes: readonly string[]): string => nomes.join(', ')

// ---- Salário do cargo

export interface PropostaDeSalario {
  funcionario: Funcionario
  cargo: Cargo
  /**
   * Above zero when it comes from `propostasDeSalarioDoCargo`, which sends the rest to
   * `semProposta`.
   */
  centavos: number
}

export type MotivoSemProposta = 'cadastro-suspeito' | 'sem-cargo' | 'cargo-fora-da-lista' | 'cargo-sem-salario'

export interface FichaSemProposta {
  funcionario: Funcionario
  motivo: MotivoSemProposta
  /**
   * Filled just for 'cadastro-suspeito', with the text found in the map of suspicions.
   */
  detalhe?: string
}

/** Quem está na equipe, é empregado e ainda não tem salário na ficha. */
const esperaSalario = (ficha: Funcionario): boolean =>
  estaAtiva(ficha) && naoEhFreelancer(ficha) && !((ficha.salarioCentavos ?? 0) > 0)

/** O salário base do cargo para cada pessoa sem salário, e por que as outras ficam sem proposta. */
export function propostasDeSalarioDoCargo(
  fichas: readonly Funcionario[],
  cargos: readonly Cargo[],
  suspeitas: ReadonlyMap<string, string>,
): { propostas: PropostaDeSalario[]; semProposta: FichaSemProposta[] } {
  const cargoDe = procurarCargo(cargos)
  const propostas: PropostaDeSalario[] = []
  const semProposta: FichaSemProposta[] = []
  for (const funcionario of fichas.filter(esperaSalario)) {
    const detalhe = suspeitas.get(funcionario.id)
    const cargo = cargoDe(funcionario.cargo)
    // A cargo not found and a cargo without a base salary both give 0 here; the chain below tells
    // them apart by testing `cargo` first.
    const centavos = cargo?.salarioBaseCentavos ?? 0
    // The first reason that fits wins, so each person lands in exactly one list. A suspicious
    // record without a cargo is reported as 'cadastro-suspeito', and is not proposed even if its
    // cargo has a salary. A base of 200000 with no suspicion becomes a proposal.
    if (detalhe) semProposta.push({ funcionario, motivo: 'cadastro-suspeito', detalhe })
    else if (!funcionario.cargo?.trim()) semProposta.push({ funcionario, motivo: 'sem-cargo' })
    else if (!cargo) semProposta.push({ funcionario, motivo: 'cargo-fora-da-lista' })
    else if (!(centavos > 0)) semProposta.push({ funcionario, motivo: 'cargo-sem-salario' })
    else propostas.push({ funcionario, cargo, centavos })
  }
  return { propostas, semProposta }
}

/** Para na primeira falha; chamada de novo com as propostas que restam, continua de onde parou. */
export async function gravarSalariosDoCargo(propostas: readonly PropostaDeSalario[]): Promise<AvisoDaAcao> {
  let gravados = 0
  try {
    for (const { funcionario, centavos } of propostas) {
      // O salário que um colega acaba de escrever fica.
      const salarioCentavos = trocar(funcionario.salarioCentavos, centavos)
      try {
        await updateItem('funcionarios', funcionario.id, { salarioCentavos })
        // Counted after the write resolves: if the fourth write fails after three good ones, the
        // notice says 3.
        gravados++
      } catch (erro) {
        // An expired exchange means that the salary is no longer the one read here, so this person
        // is passed over, uncounted, and the loop goes on. Any other error reaches the outer
        // `catch` and ends the run.
        if (!ehTrocaVencida(erro)) throw erro
        assumirRecusa(erro)
      }
    }
  } catch (erro) {
    const texto = `Gravou ${gravados} e parou: ${mensagemPropria(erro, 'erro')}. Clique de novo para continuar.`
    return { texto, tipo: 'error' }
  }
  const texto = `${gravados} pessoa(s) receberam o salário base do cargo. Quem já tinha salário não foi tocado.`
  return { texto, tipo: 'success' }
}

// ---- Muitas fichas de uma vez

export type AcaoEmMassa = 'excluir' | 'desligar'

interface PedidoEmMassa {
  acao: AcaoEmMassa
  ids: readonly string[]
  /** Nada quando a ficha já não está na lista. */
  fichaDe: (id: string) => Funcionario | undefined
  hoje: Dia
  aoAndar: (progresso: string) => void
  /** Perguntado antes de cada ficha. */
  parar: () => boolean
}

interface FimDaAcao {
  feitas: number
  comHistorico: string[]
  /**
   * Filled by 'desligar' alone; a deletion leaves it empty, and the notice then has nothing to say
   * about things to return.
   */
  saidas: (SaidaDaPessoa & { nome: string })[]
  falharam: string[]
}

/** O que ficou com quem saiu, junto pelo lugar onde se resolve. */
function oQueFicouComElas(saidas: FimDaAcao['saidas']): string[] {
  // Builds one sentence, or an empty array that `flat()` removes below. A zero or an empty text
  // leaves the person out: with `bens` 2 for Ana and 0 for Beto, the sentence ends in 'Ana (2).'.
  const deQuem = (comeco: string, oQue: (saida: SaidaDaPessoa) => string | number, fim = '.') => {
    const pessoas = saidas.flatMap(saida => (oQue(saida) ? `${saida.nome} (${oQue(saida)})` : []))
    return pessoas.length ? `${comeco}: ${emLista(pessoas)}${fim}` : []
  }
  return [
    deQuem('Equipamentos por devolver no Patrimônio', ({ bens }) => bens),
    deQuem('Por devolver no Almoxarifado', ({ material }) => emLista(material)),
    deQuem('Veículos por devolver na Frota', ({ carros }) => emLista(carros)),
    deQuem('Ainda entram no sistema', ({ papeis }) => papeis.join(' e '), '. Desative em Usuários.'),
  ].flat()
}

function avisoDoFim(acao: AcaoEmMassa, { feitas, comHistorico, saidas, falharam }: FimDaAcao): AvisoDaAcao {
  // If somebody stays at a posto, this sentence takes the place of the one saying that they are
  // gone from there, which would then be untrue.
  const seguem = fraseDeQuemSegueNoPosto(saidas.flatMap(({ nome, segueNoPosto }) => (segueNoPosto ? nome : [])))
  const foram = seguem ? `. ${seguem}` : ' — sumiram dos postos, rondas e do relógio.'
  const partes = [
    acao === 'excluir' ? `${feitas} colaborador(es) excluído(s).` : `${feitas} colaborador(es) desligado(s)${foram}`,
    ...oQueFicouComElas(saidas),
  ]
  if (comHistorico.length)
    partes.push(
      `${comHistorico.length} têm histórico e ficaram — exclua um a um para escolher entre desligar, juntar ou apagar tudo: ${emLista(comHistorico)}.`,
    )
  if (falharam.length) partes.push(`Falharam: ${emLista(falharam)}`)
  // The first part is the count of what was done. Any further part asks for attention, so the
  // notice becomes 'error' even when no record failed, for instance when there is equipment to
  // return.
  return { texto: partes.join(' '), tipo: partes.length > 1 ? 'error' : 'success' }
}

/** Cada ficha por si: a falha de uma não segura as seguintes. */
export async function agirEmMassa({ acao, ids, fichaDe, hoje, aoAndar, parar }: PedidoEmMassa): Promise<AvisoDaAcao> {
  const fim: FimDaAcao = { feitas: 0, comHistorico: [], saidas: [], falharam: [] }
  for (const [i, id] of ids.entries()) {
    // Asked between records, so a stop lets the current one finish, and the notice still tells
    // what was done until then.
    if (parar()) break
    aoAndar(`${i + 1}/${ids.length}`)
    const ficha = fichaDe(id)
    // A record that is no longer in the list is named by its id in the notice.
    const nome = ficha?.nome || id
    try {
      if (acao === 'excluir') await excluirFicha(id)
      else if (ficha) fim.saidas.push({ nome, ...(await desligarFicha(id, ultimoDiaAteHoje(ficha, hoje))) })
      fim.feitas++
    } catch (erro) {
      // A record with history is kept apart from the failures, because the notice asks the user to
      // handle those one by one.
      if (erro instanceof FichaComHistoricoError) fim.comHistorico.push(nome)
      else fim.falharam.push(`${nome} (${mensagemDeErro(erro)})`)
    }
  }
  return avisoDoFim(acao, fim)
}

// ---- A saída que já estava marcada

/** Conclui a saída de quem já passou do último dia, e diz o que ainda está com a pessoa. */
export async function concluirDesligamento(ficha: Funcionario): Promise<AvisoDaAcao> {
  // A failure comes back as an 'error' notice naming the person, so a refused write does not reach
  // the caller as an exception.
  try {
    return avisoDaSaida(ficha.nome, await desligarFicha(ficha.id, ultimoDiaAteHoje(ficha)))
  } catch (erro) {
    const porque = mensagemPropria(erro, 'erro ao gravar')
    return { texto: `Não consegui concluir o desligamento de ${ficha.nome}: ${porque}`, tipo: 'error' }
  }
}
