/*
 * Gives a screen the actions a user can take on a statement line, from settling titles to undoing
 * what was done. Actions that touch the books hand gravarNaFila an operation, which calls the
 * service, and the message for success. With neither a session nor an account there is nowhere to
 * store an ignored line, so ignoring it and taking that back only mark it on screen. Category
 * rules go another way: they are saved in the settings and report their own result.
 */
import { useParametrosDP } from '@/cadastro/parametros'
import { diaBr } from '@/data/calendario/textos'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { useToast } from '@/data/ui/avisos/toasts'
import type { ContaFinanceira } from '../../contas/tipos'
import type { Candidato } from '../casar/agendaDeTitulos'
import type { BaixaAConfirmar } from '../casar/baixasDaLinha'
import type { TituloParaCombinar } from '../casar/combinacoes'
import { type DestinoDaSobra, repartirLancamento } from '../casar/repartirLancamento'
import { servicoDeConciliacao as servico } from '../casar/servicoDeConciliacao'
import type { RespostaDaLinha } from '../casar/tipos'
import { COLECAO_DO_LADO, colecaoDoTitulo } from '../casar/titulo'
import { regraDaCategoria, semARegraDaLinha } from '../extratos/categorizacaoAuto'
import type { ExtratoEmTrabalho } from '../extratos/trabalho'
import type { LinhaNaTela } from './tipos'
import type { transferenciaJaLancada } from './transferenciaJaLancada'
import { textoDaFalha, useGravarNaFila } from './useGravarNaFila'

export interface DespesaDaLinha {
  categoriaId: string
  postoId?: string
  centroCustoId?: string
  empresaId?: string
}

export type AcoesDaLinha = ReturnType<typeof useAcoesDaLinha>

/**
 * Builds the message from what the service says it undid. The transfer cases come first, and a
 * cancelled transfer is told apart from one that was merely unlinked. For titles, reverteu decides
 * whether the user hears that the amount is open again or that the payment still stands.
 */
function textoDoDesfeitoNoArquivo({ desfeito }: RespostaDaLinha): string {
  if (desfeito?.transferencia === 'cancelada')
    return 'Transferência CANCELADA (não apagada) — a linha voltou a pedir conciliação.'
  if (desfeito?.transferencia) return 'Ligação desfeita — a linha voltou a pedir conciliação.'
  if (!desfeito?.titulos) return 'A linha voltou para a fila de conciliação.'
  return desfeito.reverteu
    ? `Casamento desfeito em ${desfeito.titulos} título(s) — o que esta linha tinha baixado voltou a ficar em aberto.`
    : 'Casamento desfeito — a linha volta a aparecer para conciliar. O pagamento no título continua; para desfazê-lo, use "Desfazer a baixa" lá.'
}

/** Cada ação avisa por si o que deu errado, e responde se a linha mudou. */
export function useAcoesDaLinha(trabalho: ExtratoEmTrabalho) {
  const notify = useToast()
  const { config, salvar } = useParametrosDP()
  const { gravarNaFila, resolvidas, marcarAqui } = useGravarNaFila(trabalho)
  const { sessao, conta } = trabalho
  const soNaTela = !sessao && !conta

  // The side alone gives just a default collection; the loaded record is what lets colecaoDoTitulo
  // choose the exact one. If the title isn't among those loaded, the default is used.
  function doTitulo({ lado, id }: Pick<Candidato, 'lado' | 'id'>) {
    const registro = trabalho.titulos[COLECAO_DO_LADO[lado]].find(um => um.id === id)
    return { colecao: registro ? colecaoDoTitulo({ lado, registro }) : COLECAO_DO_LADO[lado], tituloId: id }
  }

  const conciliarComTitulo = (naTela: LinhaNaTela, candidato: Candidato, silencioso = false) =>
    gravarNaFila(naTela, {
      // The entreEmpresas consent comes from gravarNaFila when it runs the operation, not from the
      // caller of this action, so each operation has to pass it on to the service.
      operacao: (linha, { entreEmpresas }) => servico.conciliarPar({ linha, ...doTitulo(candidato), entreEmpresas }),
      sucesso: `${candidato.descricao} baixada em ${diaBr(naTela.data)}.`,
      silencioso,
    })

  const confirmarBaixa = (naTela: LinhaNaTela, { baixas, descricao }: BaixaAConfirmar) =>
    gravarNaFila(naTela, {
      // Each settlement's side and id are swapped for its collection and title id; the remaining
      // values go on unchanged.
      operacao: (linha, { entreEmpresas }) =>
        servico.confirmarBaixas({
          linha,
          baixas: baixas.map(({ lado, id, ...valores }) => ({ ...doTitulo({ lado, id }), ...valores })),
          entreEmpresas,
        }),
      sucesso: `Baixa de ${descricao} confirmada pelo banco — nada foi lançado de novo.`,
    })

  function conciliarComVarios(naTela: LinhaNaTela, escolhidos: TituloParaCombinar[], destinoDaSobra?: DestinoDaSobra) {
    const lancamentoCentavos = naTela.valorCentavos
    // This split serves only the success message. The service receives the chosen titles and the
    // destination of the surplus, not these allocations.
    const { situacao, alocacoes } = repartirLancamento({ lancamentoCentavos, escolhidos, destinoDaSobra })
    // Holds the allocation itself when the line falls short on a single title, and false
    // otherwise. With a balance of 100000 and 60000 of principal allocated, the message says 40000
    // stays open.
    const unica = situacao === 'falta' && alocacoes.length === 1 && alocacoes[0]
    return gravarNaFila(naTela, {
      operacao: (linha, { entreEmpresas }) =>
        servico.conciliarConjunto({ linha, escolhidos, destinoDaSobra, entreEmpresas }),
      sucesso: unica
        ? `Baixa parcial em ${unica.titulo.descricao} — ficam ${formatarCentavos(unica.titulo.saldoCentavos - unica.principalCentavos)} em aberto.`
        : `${alocacoes.length} título(s) baixados com esta linha do extrato.`,
    })
  }

  const criarDespesaDaLinha = (
    naTela: LinhaNaTela,
    despesa: DespesaDaLinha,
    { silencioso = false, mesmoAssim = false } = {},
  ) =>
    gravarNaFila(naTela, {
      // Either source of mesmoAssim is enough: the caller may have it already, or it may arrive
      // through the queue in aceito.
      operacao: (linha, aceito) =>
        servico.criarTitulo({
          linha,
          dados: { colecao: 'despesas', ...despesa },
          entreEmpresas: aceito.entreEmpresas,
          mesmoAssim: mesmoAssim || aceito.mesmoAssim,
        }),
      sucesso: 'Despesa criada já paga e conciliada.',
      silencioso,
    })

  // Call it after the expense has been created, because the failure message tells the user that
  // the expense exists. When regraDaCategoria gives no rule, nothing is saved or announced.
  async function criarRegra({ memo }: LinhaNaTela, { categoriaId, ...destino }: DespesaDaLinha) {
    const regras = config.regrasDeCategoria ?? []
    const regra = regraDaCategoria(memo, categoriaId, regras, destino)
    if (!regra) return
    // The existing rules go along with the new one because the field holds the whole list. A
    // failed save becomes a notice, so the promise still resolves.
    await salvar({ regrasDeCategoria: [...regras, regra] }).then(
      () => notify(`Regra criada: "${regra.contem}" → sempre esta categoria.`),
      erro => notify(`A despesa foi criada, mas a regra não. ${textoDaFalha(erro)}`, 'error'),
    )
  }

  const esquecerRegra = ({ memo }: LinhaNaTela) =>
    salvar({ regrasDeCategoria: semARegraDaLinha(memo, config.regrasDeCategoria ?? []) }).then(
      () => notify('Regra esquecida. O que ela já classificou fica como está.'),
      erro => notify(`A regra não foi esquecida. ${textoDaFalha(erro)}`, 'error'),
    )

  const criarRecebimentoDaLinha = (naTela: LinhaNaTela, clienteId: string, descricao: string, mesmoAssim: boolean) =>
    gravarNaFila(naTela, {
      operacao: (linha, aceito) =>
        servico.criarTitulo({
          linha,
          dados: { colecao: 'faturas', clienteId, descricao },
          mesmoAssim: mesmoAssim || aceito.mesmoAssim,
        }),
      sucesso: 'Recebimento criado já baixado e conciliado.',
    })

  const registrarTransferenciaDaLinha = (
    naTela: LinhaNaTela,
    outra: ContaFinanceira,
    jaLancada: ReturnType<typeof transferenciaJaLancada>,
    confirmouEntreEmpresas: boolean,
  ) =>
    gravarNaFila(naTela, {
      // With jaLancada, the line is tied to its end, 'de' or 'para', of the transfer the other
      // account already recorded. Without it, the spread adds nothing and no ligarEm is sent.
      operacao: linha =>
        servico.transferir({
          linha,
          outraContaId: outra.id,
          confirmouEntreEmpresas,
          ...(jaLancada && { ligarEm: { id: jaLancada.registro.id, ponta: jaLancada.ponta } }),
        }),
      sucesso: jaLancada
        ? `Ligada à transferência que o extrato de ${outra.apelido} já tinha lançado — não foi duplicada.`
        : `${naTela.valorCentavos < 0 ? 'Saída para' : 'Entrada de'} ${outra.apelido} registrada — não virou receita nem despesa.`,
      fica: 'ignorada',
    })

  async function ignorarLinha(naTela: LinhaNaTela, motivo: string, silencioso = false) {
    // Answers true without calling the service, so the caller treats the line as changed, just as
    // after a successful write.
    if (soNaTela) {
      marcarAqui(naTela, 'ignorada')
      if (!silencioso) notify('Ignorada nesta tela (sem conta escolhida, não dá para guardar).')
      return true
    }
    return gravarNaFila(naTela, {
      operacao: linha => servico.ignorar({ linha, motivo }),
      sucesso: sessao
        ? 'Linha ignorada — o motivo ficou registrado e ela não volta a ser pedida.'
        : 'Linha ignorada de vez nesta conta — não volta a aparecer.',
      fica: 'ignorada',
      silencioso,
    })
  }

  async function desfazerLinha(naTela: LinhaNaTela) {
    const ignorada = naTela.situacao === 'ignorada'
    // Only an ignored line can be taken back on screen alone; undoing anything else goes through
    // the service even without a session or account.
    if (soNaTela && ignorada) {
      marcarAqui(naTela, 'pendente')
      return true
    }
    const naSessao = ignorada ? 'A linha voltou para a fila de conciliação.' : 'Desfeito — a linha voltou para a fila.'
    return gravarNaFila(naTela, {
      // Within a session the text depends only on the line's earlier state. Outside one, the
      // function is passed instead, to word the message from the service's answer.
      operacao: linha => servico.desfazer({ linha }),
      sucesso: sessao ? naSessao : textoDoDesfeitoNoArquivo,
      fica: 'pendente',
    })
  }

  return {
    resolvidas,
    conciliarComTitulo,
    confirmarBaixa,
    conciliarComVarios,
    criarDespesaDaLinha,
    criarRegra,
    esquecerRegra,
    criarRecebimentoDaLinha,
    registrarTransferenciaDaLinha,
    ignorarLinha,
    desfazerLinha,
  }
}
