import { noServidor } from '@nuvem/cliente/funcoes'
import type { Cliente, Empresa } from '@/cadastro/tipos'
import type { Dia, Mes } from '@/data/calendario/dias'
import { agoraEmISO, hoje } from '@/data/calendario/fuso'
import { faturaCancelada, faturaPrevista } from '@/data/empresa/faturas'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { raizDoDocumento } from '@/data/texto/documento'
import type { Posto } from '@/escalas/tipos'
import { calcularAFaturar } from '@/faturamento/emitir/aFaturar'
import { emitirFaturasEmLotes, emitirUmaFatura } from '@/faturamento/emitir/emitirFaturas'
import { pedidoDeEmissao } from '@/faturamento/emitir/pedidoDeEmissao'
import { saldoDaFatura } from '@/faturamento/fatura/dinheiroDaFatura'
import { lerServicosFiscais } from '@/faturamento/fiscal/lerServicosFiscais'
import { fechamentoDaMedicao } from '@/faturamento/medir/faturaDaMedicao'
import { criarMedicao, fecharMedicao } from '@/faturamento/medir/gravarMedicao'
import type { Medicao } from '@/faturamento/medir/tipos'
import type { Contrato, Fatura } from '@/faturamento/tipos'
import { titulosParaCombinar } from '@/financeiro/conciliacao/casar/combinacoes'
import { combinacoesDaLinha } from '@/financeiro/conciliacao/casar/dividaDeQuemPagou'
import { RecusaDaConciliacao } from '@/financeiro/conciliacao/casar/recusa'
import { servicoDeConciliacao as servico } from '@/financeiro/conciliacao/casar/servicoDeConciliacao'
import { loteDeAceite } from '@/financeiro/conciliacao/linhas/lote'
import { nomeAparece } from '@/financeiro/conciliacao/linhas/memo'
import { estaFeita, type LinhaNaTela } from '@/financeiro/conciliacao/linhas/tipos'
import { abrirConciliacao, type Tela } from '../conciliacao'
import type { Vida } from '../paraTestes'

/* Quem emite e concilia: só com o que as telas dizem e propõem. */

const CONTA = 'banco'

/** O que se fez a uma linha, e por que passo. */
export interface Feita {
  passo: string
  ids: readonly string[]
  /** Uma delas ainda não se tinha emitido. */
  prevista: boolean
}

interface Proposta {
  ids: readonly string[]
  passo: string
  juntas?: true
}

export function abrirEscritorio(casa: Vida['casa']) {
  const { ler, gravar, servidor } = casa
  const { importar, verTela } = abrirConciliacao(casa)
  const esperar = () => servidor.gatilhos.esperar()
  const feitas = new Map<string, Feita>()
  const recusadas = new Set<string>()

  /** Fecha a medição do mês com os turnos que o cliente atestou. */
  async function medir(contrato: Contrato, competencia: Mes, faltas: number) {
    const posto = { postoId: `p-${contrato.id}`, nome: 'Portaria', funcao: 'Porteiro', quantidadeContratada: 2 }
    const turnos = { turnosPrevistos: 60, turnosCobertos: 60 - faltas }
    const medicao: Medicao = {
      ...{ id: '', contratoId: contrato.id, clienteId: contrato.clienteId, clienteNome: '', competencia },
      ...{ status: 'Aberta', indicadores: [] },
      postos: [{ ...posto, ...turnos, valorMensalCentavos: contrato.valorMensalCentavos! }],
    }
    medicao.id = await criarMedicao(medicao)
    const { faturaPronta, ...fecho } = fechamentoDaMedicao(medicao, { contrato, cliente: null }, agoraEmISO())
    await fecharMedicao(medicao.id, medicao, { ...fecho, faturaPronta: { ...faturaPronta, medicaoId: medicao.id } })
    await esperar()
  }

  /** Emite tudo o que "A faturar" mostra do mês, e responde as faturas dele. */
  async function emitir(competencia: Mes): Promise<Fatura[]> {
    const { itens } = calcularAFaturar({
      contratos: await ler<Contrato>('contratos'),
      clientes: await ler<Cliente>('clientes'),
      empresas: await ler<Empresa>('empresas'),
      faturas: await ler<Fatura>('faturas'),
      medicoes: await ler<Medicao>('medicoes'),
      postos: await ler<Posto>('postos'),
      encerramentos: [],
      hoje: hoje(),
      centralLigada: false,
      config: lerServicosFiscais(null),
    })
    const pedidos = itens
      .filter(um => um.competencia === competencia)
      .map(um => pedidoDeEmissao(um))
      .flatMap(um => ('pedido' in um ? um.pedido : []))
    for (const [i, { estado }] of (await emitirFaturasEmLotes(pedidos)).entries())
      if (estado === 'em-triagem') await emitirUmaFatura({ ...pedidos[i]!, justificativa: 'Conferida com o contrato' })
    await esperar()
    return (await ler<Fatura>('faturas')).filter(um => um.competencia === competencia && !faturaCancelada(um))
  }

  async function resolver(tela: Tela, linha: LinhaNaTela, { ids, passo, juntas }: Proposta): Promise<boolean> {
    const [alvo, faturas] = [tela.alvo(linha), ids.map(id => tela.faturaDe.get(id)!)]
    const escolhidos = ids.map(id => ({ lado: 'fatura' as const, id, descricao: id }))
    const conciliar = juntas
      ? servico.conciliarConjunto({ linha: alvo, escolhidos, destinoDaSobra: 'encargos' })
      : servico.conciliarPar({ linha: alvo, colecao: 'faturas', tituloId: ids[0]! })
    const feita = await conciliar.then(() => true, semRecusa)
    if (feita) feitas.set(linha.fitid, { ids, passo, prevista: faturas.some(um => faturaPrevista(um) && !um.numero) })
    else recusadas.add(linha.fitid)
    await esperar()
    return feita
  }

  /** Os clientes que o documento ou o nome na linha podem dizer. */
  const ditosPor = ({ clientes }: Tela, { documentoDigitos: digitos, memo }: LinhaNaTela) =>
    clientes.filter(({ cnpj, nome }) =>
      digitos ? raizDoDocumento(digitos) === raizDoDocumento(cnpj) : nomeAparece(nome, memo),
    )

  /** O que se aceita sem pensar: o que a tela dá por certo, ou o que ela mostra de quem a linha diz. */
  function proposta(tela: Tela, linha: LinhaNaTela): Proposta | null {
    const { sugestaoUnica, recados, candidatos, transacao, valorCentavos } = linha
    if (linha.alerta || valorCentavos <= 0) return null
    if (sugestaoUnica) return { ids: [sugestaoUnica.id], passo: 'a sugestão exata' }
    const frase = recados[0]?.texto ?? ''
    if (frase && !/O cliente deve/.test(frase)) return null
    const [ditos, clienteDe] = [ditosPor(tela, linha), mapaPorId(tela.clientes)]
    const ninguem = !ditos.length && !linha.documentoDigitos
    const ehDele = (clienteId: string) =>
      ditos.length === 1 && [clienteId, clienteDe.get(clienteId)?.cobranca?.pagadorClienteId].includes(ditos[0]!.id)
    const [cartao, outro] = candidatos
    const quaseIgual = cartao && Math.abs(cartao.valorCentavos - valorCentavos) < 1_00
    if (quaseIgual && (ehDele(tela.faturaDe.get(cartao.id)!.clienteId) || (ninguem && !outro)))
      return { ids: [cartao.id], passo: 'o primeiro cartão' }
    const titulos = titulosParaCombinar({ transacao, contaId: CONTA, faturas: tela.faturas, despesas: [] })
    const juntas = combinacoesDaLinha(transacao, titulos, tela).combinacoes.filter(um => um.titulos[1])
    const deUmSo = ninguem && !cartao && new Set(juntas.map(um => um.titulos[0]!.donoId)).size === 1
    const desde = (um: (typeof juntas)[number]) =>
      um.titulos
        .map(({ data: vence }) => vence)
        .sort()
        .join()
    const [delas] = juntas
      .filter(um => deUmSo || ehDele(um.titulos[0]!.donoId))
      .sort((a, b) => desde(a).localeCompare(desde(b)))
    if (delas) return { ids: delas.titulos.map(({ id }) => id), passo: 'as que somam a linha', juntas: true }
    const dita = tela.faturas.find(({ numero }) => numero && dizAFatura(frase, numero))
    return dita && ehDele(dita.clienteId) && saldoDaFatura(dita) >= valorCentavos
      ? { ids: [dita.id], passo: 'a parte que a frase diz', juntas: true }
      : null
  }

  const porFazer = (tela: Tela | null) => tela?.linhas.filter(linha => !estaFeita(linha)) ?? []

  return {
    feitas,
    medir,
    emitir,
    importar: (linhas: Parameters<typeof importar>[1], dia: Dia) =>
      importar(CONTA, linhas, { de: linhas.map(({ data }) => data).sort()[0]!, ate: dia }),

    async contratar(contrato: Partial<Contrato> & { id: string }) {
      const { id, clienteId } = contrato
      await gravar(`postos/p-${id}`, { nome: 'Portaria', clienteId, contratoId: id })
      await gravar(`contratos/${id}`, {
        numero: id,
        empresaId: 'e',
        status: 'Ativo',
        descricao: 'Portaria',
        ...contrato,
      })
    },

    /** "Aceitar sugestões exatas"; depois, uma a uma, as que não pedem que se pense. `aoFazer` vê cada uma. */
    async conciliar(aoFazer: (fitid: string, ids: readonly string[]) => void) {
      const tela = await verTela(CONTA)
      if (!tela) return
      for (const linha of loteDeAceite(tela.linhas).itens) {
        const ids = [linha.sugestaoUnica!.id]
        if (await resolver(tela, linha, { ids, passo: 'o lote' })) aoFazer(linha.fitid, ids)
      }
      for (const vistas = new Set<string>(); ; ) {
        const agora = await verTela(CONTA)
        const linha = porFazer(agora).find(
          ({ fitid, ...um }) => !vistas.has(fitid) && !recusadas.has(fitid) && proposta(agora!, { fitid, ...um }),
        )
        if (!linha) return
        vistas.add(linha.fitid)
        const aFazer = proposta(agora!, linha)!
        if (await resolver(agora!, linha, aFazer)) aoFazer(linha.fitid, aFazer.ids)
      }
    },

    /** "Criar um recebimento", para o cliente certo, onde a tela não propõe nada; uma recusa obedece-se. */
    async criarRecebimentos(clienteDe: (fitid: string) => string) {
      const tela = await verTela(CONTA)
      for (const linha of porFazer(tela).filter(
        ({ situacao, valorCentavos }) => situacao === 'sem' && valorCentavos > 0,
      )) {
        const dados = { colecao: 'faturas' as const, clienteId: clienteDe(linha.fitid) }
        const criou = await servico.criarTitulo({ linha: tela!.alvo(linha), dados }).then(() => true, semRecusa)
        if (criou) feitas.set(linha.fitid, { passo: 'criar um recebimento', ids: [], prevista: false })
      }
      await esperar()
    },

    /** As que ficaram para alguém pensar, com o que a tela diz de cada uma. */
    async porPensar() {
      const tela = await verTela(CONTA)
      return porFazer(tela).map(linha => {
        const [cartao] = linha.candidatos
        const frase = linha.recados.map(({ texto }) => texto).join(' ')
        const ditas = tela!.faturas.filter(({ numero }) => numero && dizAFatura(frase, numero))
        return { linha, tela: tela!, frase, aponta: cartao ? [cartao.id] : ditas.map(({ id }) => id) }
      })
    },

    /** Alguém que sabe que faturas a linha paga resolve-a à mão. */
    async resolverAMao(tela: Tela, linha: LinhaNaTela, paga: readonly string[]) {
      const ids = paga.filter(id => tela.faturaDe.get(id)?.status === 'Emitida')
      if (ids.length) return resolver(tela, linha, { ids, passo: 'à mão', juntas: true })
      await servico.ignorar({ linha: tela.alvo(linha), motivo: 'A fatura já está paga' })
      await esperar()
    },

    /** As faturas que o cliente lê no portal, com o que ainda lhe pede cada uma. */
    async cobradasNoPortal(clienteId: string) {
      const { token } = await linkDoPortal({ clienteId })
      return (await portal({ token })).faturas
        .filter(({ pagamento }) => pagamento.saldoCentavos > 0)
        .map(um => um.fatura.id)
    },
  }
}

const linkDoPortal =
  noServidor<typeof import('@/faturamento/cobrar/servidor/linkPortalFinanceiro.funcao')>('linkPortalFinanceiro')
const portal = noServidor<typeof import('@/faturamento/cobrar/servidor/portalFinanceiro.funcao')>('portalFinanceiro')

const dizAFatura = (frase: string, numero: string) => `${frase} `.match(/(?<=fatura )[^ ,]+/g)?.includes(numero)

/** Uma recusa é uma resposta; o resto é um defeito. */
function semRecusa(erro: unknown): false {
  if (erro instanceof RecusaDaConciliacao) return false
  throw erro
}
