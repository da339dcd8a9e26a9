/*
 * Confirms a dismissal: the term the page calculated is checked against the records as they are
 * now, recalculated on the server, and stored with its bills. All of it happens in one
 * transaction, so a refusal at any step leaves the record, the bills and the schedule as they
 * were. An earlier confirmation still in force is archived first and hands on what it had noted
 * about the person. The eSocial draft is made only after the transaction has succeeded.
 */
import { z } from 'zod'
import { RecusaDoEsocial } from '@/cadastro/esocial/pendencia'
import { acaoDoEsocial } from '@/cadastro/esocial/servidor/acao'
import { estaAtiva, SITUACAO_ATIVO, SITUACAO_DESLIGADO } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import type { BaseParaCalculo } from '@/data/base/linhas'
import type { Mes } from '@/data/calendario/dias'
import { agoraEmISO, hoje } from '@/data/calendario/fuso'
import { mesBr } from '@/data/calendario/textos'
import { baseDoAmbiente } from '@/data/servidor/baseLegal'
import { abrirMesa, mudarComData } from '@/data/servidor/mesa'
import { anotarNaTrilha } from '@/data/servidor/trilha'
import { umId } from '@/data/servidor/umId'
import { rascunharDesligamento } from '@/esocial/pessoas/desligamento/servidor/rascunharDesligamento'
import { passouPorOutra } from '@/folha/fechamento/servidor/quemMudouDeEmpresa'
import { valoresFechadosDoMesDaSaida } from '@/folha/rescisao/mesDaSaida'
import { COLECAO_RESCISOES, podeMudarOTermo, type Rescisao } from '@/folha/rescisao/rescisaoConfirmada'
import { recusaDoAcerto } from '../apurarAcerto'
import { contasDoLiquido } from '../contasDoLiquido'
import { garantiasEmTexto } from '../depoisDaConfirmacao'
import { esperasDaConfirmacao } from '../esperasDaConfirmacao'
import { garantiasDeQuemSai, postoDeQuemSai } from '../garantiasDeQuemSai'
import { folhasDaPessoa, type RegistrosDoAcerto } from '../registrosDoAcerto'
import { arquivarConfirmacao, gravarContas, lerConfirmacaoEmVigor, type MesaDoDp } from './confirmacaoEmVigor'
import { concluirSaida, devolverAEscalaEAoRelogio, NADA_DESLIGADO } from './escalaERelogio'
import { avisoDoQueFechouSemEla } from './fechadosSemEla'
import { lerAcerto } from './lerAcerto'
import { lerSemDiferenca } from './lerSemDiferenca'
import { origemDoDesligamento } from './origemDoDesligamento'
import { refazerAConta, TermoPorAceitar } from './refazerAConta'

const entrada = z.object({
  funcionarioId: umId,
  origem: origemDoDesligamento,
  pagamentoEm: z.string().nullish(),
  conferiuMesFechado: z.boolean().default(false),
  /** De quem veio de uma empresa que quem confirma não vê: o líquido do termo do servidor, já visto. */
  aceitoLiquidoCentavos: z.number().nullish(),
})

type Pedido = z.output<typeof entrada>

/**
 * Lets the checks below hand over either a reason or a falsy value; null, undefined, false and an
 * empty string all pass.
 */
function recusarSe(motivo: string | null | undefined | false): void {
  if (motivo) throw new RecusaDoEsocial(motivo)
}

/** O que a tela também confere, agora com os registros como estão. */
function conferirASaida(
  registros: RegistrosDoAcerto,
  func: Funcionario,
  semDiferenca: readonly Mes[],
  { origem, conferiuMesFechado }: Pedido,
) {
  const { admissao, desligamento, motivo, avosDeSalario } = origem.calculo
  recusarSe(recusaDoAcerto(func, desligamento))
  recusarSe(admissao !== func.admissao && 'A admissão mudou na ficha. Feche o acerto e abra-o de novo.')
  // Several things may be pending, but only the first is shown.
  recusarSe(esperasDaConfirmacao(registros, { func, desligamento, hoje: hoje(), semDiferenca })[0])
  const competencia = desligamento.slice(0, 7)
  const garantias = garantiasDeQuemSai(registros, { func, desligamento, motivo })
  recusarSe(garantias.daConvencao.bloqueio)
  // With the month already closed for this person there are two separate hurdles: someone must say
  // they checked what was paid, and even then the term may not carry salary days, which would be
  // paid twice.
  if (valoresFechadosDoMesDaSaida(folhasDaPessoa(registros), func.id, competencia)) {
    const fechada = `A folha de ${mesBr(competencia)} foi fechada com esta pessoa`
    recusarSe(!conferiuMesFechado && `${fechada}: confira o que ela já recebeu antes de confirmar.`)
    recusarSe(avosDeSalario > 0 && `${fechada}: o termo não pode pagar o saldo de salário de novo.`)
  }
  return { posto: postoDeQuemSai(registros, { func, desligamento }), garantias: garantiasEmTexto(garantias) }
}

async function confirmar(mesa: MesaDoDp, pedido: Pedido, baseLegal: BaseParaCalculo) {
  const { t, raiz, ator, funcionarioId } = mesa
  const emVigor = await lerConfirmacaoEmVigor(mesa)
  const { ficha, rescisao: guardada } = emVigor
  // O instante do congelamento distingue o mesmo pedido, repetido, de um termo refeito.
  const id = `${funcionarioId}_${Date.parse(pedido.origem.congeladoEm)}`
  // For 'ana', a term frozen at 2026-10-20T12:00:00.000Z gets the id ana_1792497600000.
  const caminho = `${raiz}/${COLECAO_RESCISOES}/${id}` as const
  // The same request sent twice ends here the second time, without new bills or notices.
  if (guardada?.id === id) return { ficha, avisos: [] }
  // The document exists but the record does not point to it, so it was retired earlier.
  recusarSe((await t.ler(caminho)) && 'Esta confirmação já foi desfeita.')
  recusarSe(podeMudarOTermo(emVigor).porque)
  const { desligamento } = pedido.origem.calculo
  const leitura = await lerAcerto(t, raiz, funcionarioId, desligamento)
  const saida = { func: ficha, desligamento, hoje: hoje() }
  const semDiferenca = await lerSemDiferenca(t, raiz, leitura.registros, saida, baseLegal)
  const { posto, garantias } = conferirASaida(leitura.registros, ficha, semDiferenca, pedido)
  // Works from what was read in this transaction, not from the totals that came in the request. It
  // can stop with `TermoPorAceitar`, which is handled at the bottom.
  const { termo, origem, folgas } = refazerAConta(pedido, leitura, baseLegal, passouPorOutra(ficha, ator))
  const { desligamento: dtDeslig, motivo } = origem.calculo

  // A confirmation followed by a reintegration belongs to a finished story: it is neither archived
  // nor used as the starting point. With null here, the archiving below does nothing.
  const anterior = guardada?.situacao === 'confirmada' && !guardada.reintegracao ? guardada : null
  const avisos = anterior ? await avisoDoQueFechouSemEla(mesa, ficha, anterior.dtDeslig, dtDeslig) : []
  await arquivarConfirmacao(mesa, { ...emVigor, rescisao: anterior }, 'o termo de rescisão foi refeito')
  const { despesas, contas } = contasDoLiquido({ id, termo, origem, func: ficha, postoId: posto?.id })
  await gravarContas(
    mesa,
    despesas.map(despesa => ({ op: 'criar', seFechadoNoSeguinte: true, ...despesa })),
  )

  // What the earlier confirmation switched off is carried over; otherwise a later undo would not
  // know what to give back.
  const anotados = anterior?.desligados ?? NADA_DESLIGADO
  const { aConcluir, desligados } = await concluirSaida(mesa, dtDeslig, anotados)
  // If the new date is still ahead, the person goes back to the schedule and the clock until the
  // morning routine concludes the exit.
  if (aConcluir) avisos.push(...(await devolverAEscalaEAoRelogio(mesa, anotados, { ultimoDia: anterior?.dtDeslig })))
  // `fichaAntes` comes from the earlier confirmation when there is one, so undoing a redone term
  // restores the state before the first, not the state between the two.
  const rescisao: Omit<Rescisao, 'id'> = {
    funcionarioId,
    situacao: 'confirmada',
    dtDeslig,
    origem,
    termo,
    contas,
    aConcluir,
    fichaAntes: anterior?.fichaAntes ?? { status: ficha.status ?? null, desligamentoEm: ficha.desligamentoEm || null },
    desligados,
    confirmadaEm: agoraEmISO(),
    confirmadaPor: ator.nome,
    conferiuMesFechado: pedido.conferiuMesFechado,
    garantias,
    folgas,
  }
  t.criar(caminho, { ...rescisao, criadoEm: new Date() })
  anotarNaTrilha(t, ator, {
    acao: 'criacao',
    colecao: COLECAO_RESCISOES,
    docId: id,
    antes: null,
    depois: { funcionarioId, dtDeslig, situacao: 'confirmada' },
  })
  // While the exit is still to be concluded the status is written only if the record is inactive,
  // to make it active again; otherwise the person becomes 'Desligado' at once.
  mudarComData(mesa, 'funcionarios', ficha, {
    rescisaoId: id,
    desligamentoEm: dtDeslig,
    motivoDesligamento: motivo,
    ...(aConcluir ? !estaAtiva(ficha) && { status: SITUACAO_ATIVO } : { status: SITUACAO_DESLIGADO }),
  })
  return { ficha, avisos }
}

export default acaoDoEsocial({
  entrada,
  async executar(pedido, contexto) {
    const { ator, banco } = contexto
    const baseLegal = await baseDoAmbiente(banco, ator.orgId)
    try {
      const { ficha, avisos } = await banco.transacao(t =>
        confirmar({ ...abrirMesa(t, ator), funcionarioId: pedido.funcionarioId }, pedido, baseLegal),
      )
      return { porAceitar: null, avisos, esocial: { pendencias: await rascunharDesligamento(contexto, ficha) } }
    } catch (erro) {
      // Not an error for the page: the transaction wrote nothing, and the server's term goes back
      // to be accepted.
      if (!(erro instanceof TermoPorAceitar)) throw erro
      return { porAceitar: erro.termo, avisos: [], esocial: { pendencias: [] } }
    }
  },
})
