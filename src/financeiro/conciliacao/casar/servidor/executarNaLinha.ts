import { z } from 'zod'
import { podeMexerNaCompetencia } from '@/data/calendario/competenciaFechada'
import { type Dia, ehDiaIso } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { anotarNaTrilha } from '@/data/servidor/trilha'
import { umId } from '@/data/servidor/umId'
import type { ContaFinanceira } from '../../../contas/tipos'
import type { PoliticaEntreEmpresas } from '../../../entreEmpresas/veredictoDaTransferencia'
import { diaEValor, haIgualFeita, jaFeitasDaConta, linhasNovas, movimentoDe, repeteOsNumeros } from '../jaFeitas'
import { soATransacao } from '../lerOfx'
import { chaveDeProva, linhaReaberta, mesmoMemo } from '../linha'
import { RecusaDaConciliacao, recusarSe } from '../recusa'
import { acharLinha, marcarLinhaFeita, reabrirLinha, recalcularSessao, saiuComOExtrato } from '../sessao'
import type {
  AlvoDaLinha,
  LinhaDoExtrato,
  LoteDaConciliacao,
  OQueSeFez,
  RespostaDaLinha,
  SessaoDeConciliacao,
  TransacaoDoExtrato,
} from '../tipos'
import {
  anotarConclusao,
  type FilaLida,
  lerCarimbados,
  lerConta,
  lerLote,
  lerOutrasFilas,
  lerSessao,
  lerSessaoAberta,
  type MesaDaConciliacao,
  salvarSessao,
} from './mesa'

const fitid = z.string().min(1).max(160)

const transacao = z.object({
  fitid,
  data: z.string().refine(ehDiaIso),
  valorCentavos: z.number().int().min(-1e13).max(1e13),
  memo: z.string().max(2_000),
  tipo: z.string().max(200),
  documento: z.string().max(200).optional(),
})

export const naLinha = z.object({
  linha: z.union([
    z.object({ sessaoId: umId, loteId: umId, fitid }),
    z.object({ contaId: umId.nullable(), transacao }),
  ]),
})

type Esperada = 'pendente' | 'feita'

interface LinhaLida {
  linha: LinhaDoExtrato
  conta: ContaFinanceira | null
  fila?: { cabecalho: SessaoDeConciliacao; lote: LoteDaConciliacao }
}

export interface LinhaNaMesa extends MesaDaConciliacao, LinhaLida {
  dp: { fechadoAte?: string; transferenciaEntreEmpresas?: PoliticaEntreEmpresas; feriadosExtras?: Dia[] }
  /** O que quem resolve a linha tem de saber dos títulos que ela muda. */
  avisos: string[]
}

type Desfecho = Partial<Pick<RespostaDaLinha, 'avisos' | 'desfeito'>> &
  ({ feito: OQueSeFez } | { reabrir: { motivo?: string } })

function daFila(cabecalho: SessaoDeConciliacao, lote: LoteDaConciliacao | null, fitid: string, esperada: Esperada) {
  recusarSe(
    cabecalho.estado === 'encerrada' && 'Esta conciliação foi encerrada — não dá mais para mexer nas linhas dela.',
  )
  const achada = acharLinha(lote, fitid, esperada)
  if (achada.recusa !== null) throw new RecusaDaConciliacao(achada.recusa)
  return { linha: achada.linhaAntes, fila: { cabecalho, lote: achada.lote } }
}

/**
 * A linha das filas salvas que é este movimento. Noutro arquivo, o banco que repete o identificador pode ter-lhe dado outro
 * número; a que saiu com um extrato excluído volta a valer quando alguém a resolve.
 */
function acharNaFila(
  aberta: FilaLida | null,
  outras: readonly FilaLida[],
  transacao: TransacaoDoExtrato,
  esperada: Esperada,
) {
  const linhasDe = ({ cabecalho, lotes }: FilaLida) =>
    lotes.flatMap(lote => lote.linhas.map(linha => ({ cabecalho, lote, linha })))
  const daAberta = aberta ? linhasDe(aberta) : []
  const [prova, movimento] = [chaveDeProva(transacao), movimentoDe(transacao)]
  const todas = [...daAberta, ...outras.flatMap(linhasDe)]
  const doNumero = todas.filter(({ linha }) => movimentoDe(linha) === movimento)
  const doTexto = todas.filter(
    ({ linha }) => diaEValor(linha) === diaEValor(transacao) && mesmoMemo(linha.memo, transacao.memo),
  )
  // Se o banco recomeça os números em cada arquivo, a fila conhece-a por outro, e o dela pode ser lá o de outra.
  const comOutroNumero = esperada === 'pendente' ? doTexto : []
  const iguais = [doTexto.filter(uma => doNumero.includes(uma)), comOutroNumero, doNumero].find(um => um.length) ?? []
  const pendentes = iguais.filter(({ linha }) => linha.estado === 'pendente')
  const sairam = iguais.filter(({ linha }) => saiuComOExtrato(linha))
  const feitas = iguais.filter(uma => !pendentes.includes(uma) && !sairam.includes(uma))
  const servem = esperada === 'feita' ? feitas : pendentes.length ? pendentes : sairam
  const doMesmoTexto = servem.filter(({ linha }) => mesmoMemo(linha.memo, transacao.memo))
  const aMesma = ({ linha }: { linha: LinhaDoExtrato }) => chaveDeProva(linha) === prova
  const achada =
    doMesmoTexto.find(aMesma) ??
    doMesmoTexto[0] ??
    servem.find(aMesma) ??
    iguais.find(uma => daAberta.includes(uma) && aMesma(uma)) ??
    servem[0]
  if (achada) return achada
  // Já resolvida, ou já reaberta, por outra pessoa: a fila di-lo.
  return (repeteOsNumeros([...todas.map(({ linha }) => linha), transacao]) && iguais[0]) || null
}

/** Sem fila, a linha vale pelo que os títulos e a conta dizem agora. Se ela está na fila aberta, é lá que se resolve. */
async function lerSemFila(
  mesa: MesaDaConciliacao,
  alvo: Extract<AlvoDaLinha, { contaId: unknown }>,
  esperada: Esperada,
) {
  const conta = alvo.contaId ? await lerConta(mesa, alvo.contaId) : null
  const aberta = conta && (await lerSessaoAberta(mesa, conta))
  const doDia = ({ estado, de, ate }: SessaoDeConciliacao) =>
    estado !== 'encerrada' && (de ?? '') <= alvo.transacao.data && alvo.transacao.data <= (ate ?? '')
  const outras = conta ? await lerOutrasFilas(mesa, conta, doDia) : []
  const naFila = acharNaFila(aberta, outras, alvo.transacao, esperada)
  if (naFila) {
    const { cabecalho, lote, linha } = naFila
    const reaberta = esperada === 'pendente' && saiuComOExtrato(linha) && linhaReaberta(linha, mesa.ato)
    const linhas = lote.linhas.map(uma => (uma === linha && reaberta) || uma)
    return { conta, ...daFila(cabecalho, { ...lote, linhas }, linha.fitid, esperada) }
  }
  const carimbados = await lerCarimbados(mesa, [alvo.transacao.data])
  const jaFeitas = jaFeitasDaConta(carimbados, conta, mesa.ato)
  const [linha] = linhasNovas([soATransacao(alvo.transacao)], new Map(), jaFeitas).novasLinhas
  if (!linha) throw new RecusaDaConciliacao('Esta linha só informa o saldo — não há o que conciliar.')
  if (esperada === 'feita') recusarSe(!linha.feito && 'Não achei o título casado com esta linha.')
  // Sem a fila não se sabe se são duas linhas iguais, ou a mesma com outro número: a página guarda antes o arquivo.
  else
    recusarSe(
      (!!linha.feito || haIgualFeita(jaFeitas, linha)) &&
        'Esta linha já foi resolvida nesta conta (outra pessoa, ou outra aba) — a tela vai atualizar.',
    )
  return { conta, linha }
}

async function lerLinha(mesa: MesaDaConciliacao, alvo: AlvoDaLinha, esperada: Esperada): Promise<LinhaLida> {
  if (!('sessaoId' in alvo)) return lerSemFila(mesa, alvo, esperada)
  const { cabecalho, conta } = await lerSessao(mesa, alvo.sessaoId)
  return { conta, ...daFila(cabecalho, await lerLote(mesa, alvo.sessaoId, alvo.loteId), alvo.fitid, esperada) }
}

/** A linha, os títulos, a conta e a sessão mudam juntos, ou nada muda. */
export async function executarNaLinha(
  mesa: MesaDaConciliacao,
  alvo: AlvoDaLinha,
  esperada: Esperada,
  agir: (naMesa: LinhaNaMesa) => Promise<Desfecho>,
): Promise<RespostaDaLinha> {
  const lida = await lerLinha(mesa, alvo, esperada)
  const dp = (await mesa.t.ler<LinhaNaMesa['dp']>(`${mesa.raiz}/config/dp`)) ?? {}
  const avisos: string[] = []
  const desfecho = await agir({ ...mesa, ...lida, dp, avisos })
  const { linha, conta, fila } = lida
  avisos.push(...(desfecho.avisos ?? []))
  const resposta = { avisos, ...(desfecho.desfeito && { desfeito: desfecho.desfeito }) }
  if (!fila || !conta) return { ...resposta, concluiu: false }
  const mudada =
    'feito' in desfecho
      ? marcarLinhaFeita(fila.lote, linha.fitid, { ...desfecho.feito, ...mesa.ato })
      : reabrirLinha(fila.lote, linha.fitid, mesa.ato, desfecho.reabrir.motivo)
  if (mudada.recusa !== null) throw new RecusaDaConciliacao(mudada.recusa)
  const { cabecalho, concluiuAgora } = recalcularSessao(fila.cabecalho, [mudada.lote], mesa.ato)
  salvarSessao(mesa, conta, cabecalho, [mudada.lote])
  if (concluiuAgora) anotarConclusao(mesa, cabecalho)
  return { ...resposta, concluiu: concluiuAgora }
}

export const exigirMesAberto = ({ linha, dp }: LinhaNaMesa, competencia: string = linha.data): void =>
  recusarSe(podeMexerNaCompetencia({ competencia, fechadoAte: dp.fechadoAte, acao: 'editar' }).motivo)

/** Com um motivo, a conta passa a ignorar a linha de vez; com nulo, volta a pedi-la. */
export function lembrarNaConta(
  { t, raiz, ato, contexto, conta, linha, fila }: LinhaNaMesa,
  motivo: string | null,
): void {
  if (!conta) throw new RecusaDaConciliacao('Diga de qual conta é este extrato antes.')
  const { fitid } = linha
  const prova = chaveDeProva(linha)
  // Uma linha renumerada pode ter sido ignorada, em outro arquivo, com o identificador que o banco lhe deu.
  const provas = (conta.ignoradosComProva ?? []).filter(outra => outra !== prova)
  const doBanco = prova.split('~')[0]!
  const aindaEDeOutra = provas.some(outra => outra.startsWith(`${doBanco}~`))
  const sai = (outro: string) => outro === fitid || (!motivo && outro === doBanco && !aindaEDeOutra)
  const memoria = {
    fitidsIgnorados: (conta.fitidsIgnorados ?? []).filter(outro => !sai(outro)),
    ignoradosComProva: provas,
    ignoradosComMotivo: (conta.ignoradosComMotivo ?? []).filter(outro => !sai(outro.fitid)),
  }
  if (motivo) {
    memoria.fitidsIgnorados.push(fitid)
    if (prova !== fitid) memoria.ignoradosComProva.push(prova)
    if (!fila) memoria.ignoradosComMotivo.push({ fitid, motivo: motivo.slice(0, 200), por: ato.porNome, em: hoje() })
  }
  t.atualizar(`${raiz}/contas_financeiras/${conta.id}`, memoria)
  anotarNaTrilha(t, contexto.ator, {
    acao: 'alteracao',
    colecao: 'contas_financeiras',
    docId: conta.id,
    antes: conta,
    depois: { ...conta, ...memoria },
  })
}
