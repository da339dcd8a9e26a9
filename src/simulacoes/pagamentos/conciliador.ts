import { noServidor } from '@nuvem/cliente/funcoes'
import type { Periodo } from '@/data/calendario/dias'
import type { Despesa } from '@/data/lancamentos/despesa'
import type { Candidato } from '@/financeiro/conciliacao/casar/agendaDeTitulos'
import { paraCombinar, type TituloParaCombinar } from '@/financeiro/conciliacao/casar/combinacoes'
import { servicoDeConciliacao as servico } from '@/financeiro/conciliacao/casar/servicoDeConciliacao'
import { COLECAO_DO_LADO, umaDespesa } from '@/financeiro/conciliacao/casar/titulo'
import { aprenderCategorias } from '@/financeiro/conciliacao/extratos/categorizacaoAuto'
import { ehSalarioDaFolha } from '@/financeiro/conciliacao/linhas/folha'
import { loteDeAceite, loteDeDespesas } from '@/financeiro/conciliacao/linhas/lote'
import { ehABaixaCerta, razoesDaBaixa, razoesDoCandidato } from '@/financeiro/conciliacao/linhas/razoes'
import { estaFeita, type LinhaNaTela } from '@/financeiro/conciliacao/linhas/tipos'
import { transferenciaJaLancada } from '@/financeiro/conciliacao/linhas/transferenciaJaLancada'
import { planoDeContasPadrao } from '@/financeiro/plano/planoDeContas'
import { saldoAPagar } from '@/financeiro/saldoDaDespesa'
import { abrirConciliacao, type Tela } from '../conciliacao'
import type { Vida } from '../paraTestes'
import { type Escritorio, obedecer } from './escritorio'
import { type ContaId, type Mundo, POSTOS } from './mundo'
import type { Deve, LinhaDoBanco, Verdade } from './verdade'

/*
 * Quem concilia às segundas: aceita as sugestões exatas, depois a primeira proposta de cada linha se a tela a destaca, depois cria em lote
 * as despesas que ninguém lançou, e no fim faz o que uma frase manda, se for verdade.
 */

const devidosDoExtrato =
  noServidor<typeof import('@/financeiro/conciliacao/linhas/servidor/devidosDoExtrato.funcao')>('devidosDoExtrato')

const DESPESAS_QUE_ENSINAM = 300
const DESPESAS = new Map(
  planoDeContasPadrao.filter(({ grupo }) => grupo !== 'receita-operacional').map(({ id, nome }) => [id, nome]),
)

interface Ato {
  linha: LinhaNaTela
  passo: string
  fazer: () => Promise<unknown>
  /** Os títulos que muda: até a lista se refazer, nenhuma outra linha mexe neles. */
  ids: readonly string[]
  /** A conta da folha de que paga uma parte: cabem lá as de outros. */
  daFolha?: TituloParaCombinar
}

type Conjunto = readonly Pick<TituloParaCombinar, 'lado' | 'colecao' | 'id' | 'descricao'>[]

type Razoes = ReturnType<typeof razoesDoCandidato>

const temForte = (razoes: Razoes) => razoes.some(({ forte }) => forte)
const dizemQuem = (razoes: Razoes) => razoes.some(({ texto }) => /favorecido|fornecedor/.test(texto))

export function abrirConciliador(casa: Vida['casa'], { pessoas }: Mundo, escritorio: Escritorio, { deveDe }: Verdade) {
  const { ler } = casa
  const { importar, verTela } = abrirConciliacao(casa)
  /** Por que passo se fez cada linha, e o que a tela dizia da que ficou. */
  const [passos, ditas] = [new Map<string, string>(), new Map<string, string>()]
  const funcionarios = new Map(
    pessoas.map(({ id, nome, documento }) => [documento, { id, nome, cpfDigitos: documento }]),
  )

  /** O que a página tem à mão enquanto se concilia uma conta. */
  async function abrirPagina(contaId: ContaId) {
    const pagas = (await ler<Despesa>('despesas'))
      .filter(um => um.dataPagamento && !um.origem)
      .sort((a, b) => b.dataPagamento!.localeCompare(a.dataPagamento!))
    const aprendizado = aprenderCategorias(pagas.slice(0, DESPESAS_QUE_ENSINAM))
    let devidos: ReturnType<typeof devidosDoExtrato> | undefined
    const lerDevidos = (periodo: Periodo) => (devidos ??= devidosDoExtrato(periodo))
    return () => verTela(contaId, { funcionarios, categorias: DESPESAS, aprendizado, lerDevidos })
  }

  async function agir({ linha, passo, fazer }: Ato): Promise<boolean> {
    const fez = await obedecer(fazer())
    if (fez) passos.set(linha.fitid, passo)
    return fez
  }

  const emConjunto = (tela: Tela, linha: LinhaNaTela, titulos: Conjunto, destinoDaSobra?: 'encargos') => {
    const escolhidos = titulos.map(({ lado, colecao, id, descricao }) => ({ lado, colecao, id, descricao }))
    return servico.conciliarConjunto({ linha: tela.alvo(linha), escolhidos, destinoDaSobra })
  }

  function transferir(tela: Tela, linha: LinhaNaTela, outraContaId: string) {
    const lancada = transferenciaJaLancada(linha, tela.conta.id, outraContaId, tela.transferencias)
    const ligarEm = lancada && { id: lancada.registro.id, ponta: lancada.ponta }
    return servico.transferir({ linha: tela.alvo(linha), outraContaId, ligarEm, confirmouEntreEmpresas: true })
  }

  /** A primeira proposta, se a tela a destaca, ou se tem uma razão forte e o nome de quem recebeu. */
  function propostaCerta(tela: Tela, linha: LinhaNaTela): Omit<Ato, 'linha'> | null {
    const { sobreOTitulo, conta, alvo } = tela
    const [baixa, outraBaixa] = linha.aConfirmar
    const doGrupo = (um: Candidato) => (sobreOTitulo(um).empresaId || conta.empresaId) !== conta.empresaId
    const [candidato, parte, recado] = [
      linha.candidatos.find(um => !doGrupo(um)),
      linha.folha[0],
      linha.recados.find(({ categoriaId }) => categoriaId),
    ]
    if (baixa) {
      const razoes = razoesDaBaixa(baixa, linha, sobreOTitulo(baixa))
      const certa = ehABaixaCerta(baixa, linha, tela) || (outraBaixa && temForte(razoes) && dizemQuem(razoes))
      if (!certa) return null
      const baixas = baixa.baixas.map(({ lado, id, ...valores }) => ({
        ...{ colecao: COLECAO_DO_LADO[lado], tituloId: id, ...valores },
      }))
      const fazer = () => servico.confirmarBaixas({ linha: alvo(linha), baixas, entreEmpresas: true })
      return { passo: 'a baixa à mão', ids: baixa.baixas.map(({ id }) => id), fazer }
    }
    if (candidato) {
      const { id, lado } = candidato
      const razoes = razoesDoCandidato(candidato, linha, sobreOTitulo(candidato))
      if (!temForte(razoes) || !(linha.sugestaoUnica || dizemQuem(razoes))) return null
      const fazer = () => servico.conciliarPar({ linha: alvo(linha), colecao: COLECAO_DO_LADO[lado], tituloId: id })
      return { passo: 'o primeiro cartão', ids: [id], fazer }
    }
    if (parte)
      return {
        ...{ passo: 'a parte da folha', ids: [], daFolha: parte.titulo },
        fazer: () => emConjunto(tela, linha, [parte.titulo]),
      }
    const { contaCitada } = linha
    if (contaCitada) return { passo: 'a transferência', ids: [], fazer: () => transferir(tela, linha, contaCitada.id) }
    if (!recado) return null
    const postoId = POSTOS.find(({ nome }) => recado.texto.includes(nome))?.id
    const dados = { colecao: 'despesas' as const, categoriaId: recado.categoriaId!, empresaId: conta.empresaId }
    const fazer = () =>
      servico.criarTitulo({ linha: alvo(linha), mesmoAssim: true, dados: { ...dados, ...(postoId && { postoId }) } })
    return { passo: 'a despesa que a frase diz', ids: [recado.texto], fazer }
  }

  /** O que uma frase manda fazer, se é o que a linha de fato paga. */
  async function oQueAFraseManda(tela: Tela, linha: LinhaNaTela, deve: Deve): Promise<(() => Promise<unknown>) | null> {
    const [{ texto, despesaId } = { texto: '' }] = linha.recados
    const escolher = async (ids: readonly string[], destinoDaSobra?: 'encargos') => {
      const abertas = (await ler<Despesa>('despesas'))
        .filter(({ id }) => ids.includes(id))
        .map(um => paraCombinar(umaDespesa(um), linha.data))
        .filter(({ saldoCentavos }) => saldoCentavos > 0)
      return abertas.length ? () => emConjunto(tela, linha, abertas, destinoDaSobra) : null
    }
    if (!texto) return null
    if (deve.acao === 'titulo') {
      if (!despesaId || !/corrija o valor dela/.test(texto)) return escolher(deve.ids, 'encargos')
      if (!deve.ids.includes(despesaId)) return null
      return async () => {
        if (/Desfazer o pagamento/.test(texto)) await escritorio.desfazerPagamento(despesaId)
        await escritorio.corrigirValor(despesaId, -linha.valorCentavos)
        await servico.conciliarPar({ linha: tela.alvo(linha), colecao: 'despesas', tituloId: despesaId })
      }
    }
    if (deve.acao === 'folha' && /folha .*por pagar em|Pode ser da folha/.test(texto)) {
      const daquela = (um: Despesa) => Number(ehSalarioDaFolha(um) === !!deve.guia)
      let falta = -linha.valorCentavos
      const ids: string[] = []
      for (const conta of (await escritorio.contasDaFolha(deve.mes, deve.empresaId)).sort(
        (a, b) => daquela(a) - daquela(b) || saldoAPagar(b) - saldoAPagar(a),
      )) {
        if (falta <= 0) break
        ids.push(conta.id)
        falta -= saldoAPagar(conta)
      }
      return falta <= 0 ? escolher(ids) : null
    }
    if (deve.acao === 'transferencia' && /registre a transfer/.test(texto))
      return () => transferir(tela, linha, deve.outraContaId)
    if (deve.acao === 'volta' && /ignore/.test(texto) && /segunda vez|devolução/.test(deve.oQue))
      return () => servico.ignorar({ linha: tela.alvo(linha), motivo: 'Pago duas vezes, ou devolvido' })
    return null
  }

  return {
    passos,
    ditas,

    async conciliar(contaId: ContaId, linhas: readonly LinhaDoBanco[], periodo: Periodo) {
      await importar(contaId, linhas, periodo)
      const ver = await abrirPagina(contaId)
      const porFazer = (tela: Tela | null) => tela?.linhas.filter(linha => !estaFeita(linha)) ?? []
      let tela = await ver()
      if (!tela) return

      for (const linha of loteDeAceite(tela.linhas).itens) {
        const { lado, id } = linha.sugestaoUnica!
        const alvo = tela.alvo(linha)
        const fazer = () => servico.conciliarPar({ linha: alvo, colecao: COLECAO_DO_LADO[lado], tituloId: id })
        await agir({ linha, passo: 'o lote', ids: [id], fazer })
      }

      const tentadas = new Set<string>()
      for (let fez = true; fez; ) {
        tela = await ver()
        fez = false
        const [tocados, restam] = [new Set<string>(), new Map<string, number>()]
        for (const linha of porFazer(tela)) {
          if (tentadas.has(linha.fitid) || linha.alerta) continue
          const ato = propostaCerta(tela!, linha)
          if (!ato || ato.ids.some(id => tocados.has(id))) continue
          if (ato.daFolha) {
            const { id, saldoCentavos } = ato.daFolha
            const resta = (restam.get(id) ?? saldoCentavos) + linha.valorCentavos
            if (resta < 0 || tocados.has(id)) continue
            restam.set(id, resta)
          }
          tentadas.add(linha.fitid)
          for (const id of ato.ids) tocados.add(id)
          fez = (await agir({ linha, ...ato })) || fez
        }
      }

      // As tarifas e o combustível conhece pelo texto; do resto, a categoria que a tela sugere.
      for (const linha of loteDeDespesas(tela?.linhas ?? []).itens) {
        const deve = deveDe(linha)
        const categoriaId = deve.acao === 'criar' ? deve.categoriaId : (linha.categoriaSugeridaId ?? 'des-outras')
        const [alvo, empresaId] = [tela!.alvo(linha), tela!.conta.empresaId]
        const dados = { colecao: 'despesas' as const, categoriaId, empresaId }
        const fazer = () => servico.criarTitulo({ linha: alvo, dados })
        await agir({ linha, passo: 'criar em lote', ids: [], fazer })
      }

      tela = await ver()
      for (const linha of porFazer(tela)) {
        const fazer = await oQueAFraseManda(tela!, linha, deveDe(linha))
        if (fazer) await agir({ linha, passo: 'o que a frase manda', ids: [], fazer })
      }
      for (const linha of porFazer(await ver())) ditas.set(linha.fitid, linha.recados[0]?.texto ?? linha.sugestaoTexto)
    },
  }
}
