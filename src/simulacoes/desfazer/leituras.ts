import { noServidor } from '@nuvem/cliente/funcoes'
import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import type { Ferias } from '@/afastamentos/tipos'
import { saldoDoItem } from '@/almoxarifado/saldos/saldo'
import type { Ativo } from '@/almoxarifado/tipos'
import type { SaldoDoAlmoxarifado } from '@/almoxarifado/tiposDoMaterial'
import { quemEstaNaVez, situacaoAtual } from '@/assinaturas/envelope/situacao'
import type { Envelope } from '@/assinaturas/tipos'
import type { CabecalhoDoPedido } from '@/beneficios/pedidos/tipos'
import type { Cliente, Empresa, Funcionario } from '@/cadastro/tipos'
import { type Chamado, STATUS_EM_ABERTO } from '@/campo/chamados/chamado'
import { type AcaoDoChecklist, situacaoDaAcao } from '@/campo/checklists/acoes'
import type { ExecucaoChecklist, ModeloChecklist } from '@/campo/checklists/checklistMotor'
import { rotinaDosChecklists } from '@/campo/checklists/rotinaDosChecklists'
import type { OrdemServico } from '@/campo/ordens/ordemDeServico'
import { diasDoMes } from '@/data/calendario/dias'
import { agoraEmISO, hoje } from '@/data/calendario/fuso'
import { juntarAusenciaEDetalhe } from '@/data/gravacao/ausencias'
import type { Despesa } from '@/data/lancamentos/despesa'
import type { CartaDeApresentacao } from '@/documentos/tipos'
import { agendaPorPessoa } from '@/escalas/agenda/agendaPorPessoa'
import { comOsTurnos, criarQuadro, SEM_TURNOS } from '@/escalas/agenda/quadro'
import { ausenciasDaFrequencia } from '@/escalas/agenda/rotulosDeAusencia'
import type { Ausencia } from '@/escalas/jornada/ausenciasPorDia'
import type { Lotacao, Posto, Turno } from '@/escalas/tipos'
import type { Evento } from '@/eventos/tipos'
import type { EncerramentoDeContrato } from '@/faturamento/contratos/contratoSituacao'
import { calcularAFaturar } from '@/faturamento/emitir/aFaturar'
import { lerContextoDoFaturamento } from '@/faturamento/emitir/servidor/contextoDoFaturamento'
import { liquidoDaFatura, saldoDaFatura } from '@/faturamento/fatura/dinheiroDaFatura'
import { apurarNoServidor } from '@/faturamento/medir/gravarMedicao'
import type { Medicao } from '@/faturamento/medir/tipos'
import type { Contrato, Fatura } from '@/faturamento/tipos'
import type { Compra } from '@/financeiro/comprar/tipos'
import type { ContaFinanceira, Transferencia } from '@/financeiro/contas/tipos'
import { pontosDeSaldo, saldosDasContas } from '@/financeiro/demonstrativos/saldos/saldosDasContas'
import { saldoAPagar } from '@/financeiro/saldoDaDespesa'
import type { CabecalhoDoAdiantamento } from '@/folha/adiantamento/adiantamentoGuardado'
import type { CabecalhoDaFolha } from '@/folha/folhaFechada'
import { fraseDoQueMudou, type Rescisao } from '@/folha/rescisao/rescisaoConfirmada'
import { estadoDoVeiculo } from '@/frota/regras/frota'
import type { Veiculo } from '@/frota/tipos'
import type { AjusteDeFrequencia } from '@/ponto/tipos'
import type { RondaSemTrilha } from '@/rondas/acompanhar/rondaSemTrilha'
import type { Ronda } from '@/rondas/tipos'
import type { Membro } from '@/usuarios/grupos/membros'
import { resumoDoAcesso } from '@/usuarios/pessoas/resumo'
import { type Gemeo, MARCA, MES, type Mundo } from './gemeos'

/* O que as salas dizem de cada gêmeo, lido uma vez para todos. */

const prazosDoDp = noServidor<typeof import('@/cadastro/servidor/prazosDoDp.funcao')>('prazosDoDp')
const aderencia =
  noServidor<typeof import('@/rondas/baseamento/servidor/aderenciaDasRondas.funcao')>('aderenciaDasRondas')

/** De quem se fala, por um id dele; o quê; e o que se diz. */
type Dizer = (deQuem: string | null | undefined, oQue: string, dito: unknown) => void

const DIAS = diasDoMes(MES)

async function daEscala({ ler }: Mundo, dizer: Dizer) {
  const [postos, turnos] = [await ler<Posto>('postos'), await ler<Turno>('turnos')]
  const ausencias = juntarAusenciaEDetalhe(await ler('ocorrencias'), await ler('ocorrencias_detalhe')) as Ausencia[]
  const quadro = criarQuadro({
    postos,
    escalas: await ler<Lotacao>('escalas'),
    funcionarios: await ler<Funcionario>('funcionarios'),
    ferias: await ler<Ferias>('ferias'),
    config: null,
    dias: DIAS,
    ocorrencias: [...ausencias, ...ausenciasDaFrequencia(await ler<AjusteDeFrequencia>('frequencia_ajustes'))],
  })
  const linhas = quadro(
    comOsTurnos(
      SEM_TURNOS,
      turnos.filter(({ data }) => data.startsWith(MES)),
    ),
  )
  for (const { funcionarioId, dias } of agendaPorPessoa(linhas, DIAS))
    for (const [i, itens] of dias.entries())
      for (const { postoId, situacao, motivo } of itens)
        dizer(funcionarioId, `agenda de ${funcionarioId}, ${DIAS[i]}`, [postoId, situacao, motivo])
  for (const { posto, celulas } of linhas)
    for (const { data, vagos, totalPrevisto } of celulas)
      if (vagos) dizer(posto.id, `vagas de ${posto.id}, ${data}`, [vagos, totalPrevisto])
}

async function daFolha(mundo: Mundo, dizer: Dizer) {
  const { pessoas } = await mundo.folha(MES)
  for (const { func, r } of pessoas)
    for (const [verba, valor] of Object.entries(r)) dizer(func.id, `folha de ${func.id}, ${verba}`, valor)
  for (const [oQue, casos] of Object.entries(await mundo.aConferir(MES, null)))
    for (const caso of casos) dizer(caso, `a conferir na folha: ${oQue}`, caso)
  const [folhas, adiantamentos] = [
    await mundo.ler<CabecalhoDaFolha>('folhas_fechadas'),
    await mundo.ler<CabecalhoDoAdiantamento>('adiantamentos_fechados'),
  ]
  for (const { id, reabertaEm } of folhas) if (!reabertaEm) dizer(id, 'folha fechada', id)
  for (const { id, reabertoEm } of adiantamentos) if (!reabertoEm) dizer(id, 'adiantamento fechado', id)
  for (const { id, estado } of await mundo.ler<CabecalhoDoPedido>('beneficios_pedidos'))
    if (estado !== 'cancelado') dizer(id, 'vales pedidos', estado)
  for (const termo of await mundo.ler<Rescisao>('rescisoes'))
    if (termo.situacao === 'confirmada') dizer(termo.funcionarioId, 'termo', fraseDoQueMudou(termo, termo.mudouDepois))
  const { prazos } = await prazosDoDp({ orgId: AMBIENTE_DE_TESTE })
  for (const { sobre, tipo, venceEm, situacao } of prazos) dizer(sobre, `prazo de ${tipo}`, [sobre, venceEm, situacao])
}

async function doFaturamento({ ler, banco }: Mundo, dizer: Dizer) {
  const faturas = await ler<Fatura>('faturas')
  const { itens } = calcularAFaturar({
    ...(await lerContextoDoFaturamento(banco, AMBIENTE_DE_TESTE)),
    faturas,
    hoje: hoje(),
    contratos: await ler<Contrato>('contratos'),
    medicoes: await ler<Medicao>('medicoes'),
    empresas: await ler<Empresa>('empresas'),
    clientes: await ler<Cliente>('clientes'),
    encerramentos: await ler<EncerramentoDeContrato>('contratos_encerramentos'),
    postos: await ler<Posto>('postos'),
  })
  for (const { contratoId, competencia, brutoCentavos, situacao, motivos, alertas } of itens)
    dizer(contratoId, `a faturar de ${competencia}`, [brutoCentavos, situacao, motivos, alertas])
  for (const fatura of faturas) {
    const { contratoId, competencia, status, dataVencimento } = fatura
    dizer(contratoId, 'faturas', [competencia, status, dataVencimento, liquidoDaFatura(fatura), saldoDaFatura(fatura)])
  }
}

/** Cada contrato mede-se como quem aperta "Apurar". */
async function dasMedicoes(_: Mundo, dizer: Dizer, gemeos: readonly Gemeo[]) {
  for (const { contrato: contratoId, portaria, garagem, doca } of gemeos) {
    const postos = [portaria, garagem, doca].map(postoId => ({ postoId }))
    const medicao = { contratoId, competencia: MES, postos } as Parameters<typeof apurarNoServidor>[0]
    const { comparacao, avisos } = await apurarNoServidor(medicao)
    for (const { postoId, turnosCobertos, turnosPrevistos } of comparacao)
      dizer(postoId, `medição de ${postoId}`, [turnosCobertos, turnosPrevistos])
    dizer(contratoId, 'avisos da medição', avisos)
  }
}

async function doDinheiro({ ler }: Mundo, dizer: Dizer) {
  const contas = await ler<ContaFinanceira>('contas_financeiras')
  const [faturas, despesas] = [await ler<Fatura>('faturas'), await ler<Despesa>('despesas')]
  const transferencias = await ler<Transferencia>('transferencias')
  for (const despesa of despesas) {
    const { empresaId, descricao, status, valorCentavos, conciliacao } = despesa
    const noExtrato = conciliacao ? 'no extrato' : ''
    dizer(empresaId, 'contas a pagar', [descricao, status, valorCentavos, saldoAPagar(despesa), noExtrato])
  }
  for (const { empresaId, estado } of await ler<Compra>('compras'))
    if (estado !== 'cancelado') dizer(empresaId, 'compras', estado)
  const saldo = saldosDasContas({ contas, faturas, despesas, transferencias, pontos: pontosDeSaldo(contas, []) })
  for (const { id, fitidsIgnorados = [] } of contas) {
    dizer(id, `saldo de ${id}`, saldo(id, hoje()))
    dizer(id, 'linhas ignoradas', fitidsIgnorados.length)
  }
}

async function doMaterial({ ler }: Mundo, dizer: Dizer) {
  for (const saldos of await ler<SaldoDoAlmoxarifado>('almox_saldos')) {
    const { saldo, reservado } = saldoDoItem(saldos)
    dizer(saldos.id, 'estoque', [saldo, reservado])
    dizer(saldos.id, 'custo médio', saldos.custoMedioCentavos)
  }
  for (const { id, posses } of await ler<{ posses?: { comEle?: number }[] }>('almox_posses'))
    for (const { comEle } of posses ?? []) if (comEle) dizer(id, 'material com alguém', comEle)
  for (const { id, posseTipo, posseId } of await ler<Ativo>('ativos')) dizer(id, 'chave', [posseTipo, posseId])
}

async function daRua({ ler }: Mundo, dizer: Dizer) {
  for (const veiculo of await ler<Veiculo>('veiculos')) dizer(veiculo.id, 'carro', estadoDoVeiculo(veiculo).estado)
  for (const { funcionarioId, situacao } of await ler<CartaDeApresentacao>('cartas_apresentacao'))
    if (situacao !== 'cancelada') dizer(funcionarioId, 'cartas', situacao)
  for (const { postoId, status, excluida } of await ler<Ronda>('rondas'))
    if (!excluida) dizer(postoId, 'rondas programadas', status)
  const { linhas } = await aderencia({ de: DIAS[0]!, ate: DIAS.at(-1)! })
  for (const { postoId, noites, noPonto, descumpridas } of linhas)
    dizer(postoId, 'aderência das rondas', [noites, noPonto, descumpridas])
  for (const { postoId, data, status } of await ler<RondaSemTrilha>('rondas_sem_trilha'))
    dizer(postoId, 'rondas feitas', [data, status])
  const [modelos, feitos] = [
    await ler<ModeloChecklist>('checklists'),
    await ler<ExecucaoChecklist>('checklists_execucoes'),
  ]
  for (const modelo of modelos)
    for (const { data, itens } of rotinaDosChecklists([modelo], feitos, DIAS, agoraEmISO()).dias)
      for (const { situacao } of itens) dizer(modelo.postoId, `checklist de ${data}`, situacao)
  for (const acao of await ler<AcaoDoChecklist>('checklists_acoes'))
    dizer(acao.postoId, 'correções de um checklist', situacaoDaAcao(acao, hoje()))
  for (const { postoId, situacao } of await ler<OrdemServico>('ordens_servico'))
    if (situacao !== 'cancelada') dizer(postoId, 'ordens de serviço', situacao)
  for (const { localId, status } of await ler<Evento>('eventos')) dizer(localId, 'noites', status)
}

async function dosAcessos({ ler }: Mundo, dizer: Dizer) {
  for (const { postoId, status } of await ler<Chamado>('chamados'))
    if (STATUS_EM_ABERTO.includes(status)) dizer(postoId, 'chamados em aberto', status)
  for (const envelope of await ler<Envelope>('assinaturas'))
    if (situacaoAtual(envelope, agoraEmISO()) === 'em_curso')
      for (const { nome } of quemEstaNaVez(envelope)) dizer(nome, 'por assinar', envelope.titulo)
  for (const { nome, ativo, role, permissoes = {}, permissoesModelo } of await ler<Membro>('usuarios')) {
    const pode = { role: role!, proprias: permissoes, grupo: null, modeloSoma: permissoesModelo === 'soma' }
    if (ativo) dizer(nome, 'o que pode', resumoDoAcesso({ ...pode, nomeDaEmpresa: id => id }))
  }
}

const SALAS = [daEscala, daFolha, doFaturamento, dasMedicoes, doDinheiro, doMaterial, daRua, dosAcessos]

/** Os nomes que cada registro ganhou sozinho não contam. */
const anonimo = (texto: string, marca: string) =>
  texto.replaceAll(marca, '*').replace(/(?<![A-Za-z0-9])[A-Za-z0-9]{20}(?![A-Za-z0-9])/g, '#')

/** Marca do gêmeo → o que se diz dele → como. */
export async function lerTudo(
  mundo: Mundo,
  gemeos: readonly Gemeo[],
): Promise<ReadonlyMap<string, Map<string, string[]>>> {
  const ditos = new Map(gemeos.map(({ marca }) => [marca, new Map<string, string[]>()]))
  const dizer: Dizer = (deQuem, oQue, dito) => {
    const marca = MARCA.exec(deQuem ?? '')?.[0] ?? ''
    const dele = ditos.get(marca)
    if (!dele) return
    const assunto = anonimo(oQue, marca)
    dele.set(assunto, [...(dele.get(assunto) ?? []), anonimo(JSON.stringify(dito) ?? '', marca)].sort())
  }
  for (const sala of SALAS) await sala(mundo, dizer, gemeos)
  return ditos
}

export function diferencas(a: ReadonlyMap<string, string[]>, b: ReadonlyMap<string, string[]>): string[] {
  const dizer = (dito: string[] = []) => dito.join(' e ') || 'nada'
  return [...new Set([...a.keys(), ...b.keys()])].flatMap(oQue => {
    const [era, ficou] = [dizer(a.get(oQue)), dizer(b.get(oQue))]
    return era === ficou ? [] : `${oQue}: ${era} → ${ficou}`
  })
}
