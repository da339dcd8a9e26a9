import type { Filtro } from '@nuvem/comum/consulta'
import type { Banco, Transacao } from '@nuvem/servidor/banco'
import type { Cliente, Empresa } from '@/cadastro/tipos'
import type { Dia, Mes } from '@/data/calendario/dias'
import { faturaEmitidaOuPaga } from '@/data/empresa/faturas'
import { baseDoAmbiente } from '@/data/servidor/baseLegal'
import { criarComData } from '@/data/servidor/mesa'
import type { Posto } from '@/escalas/tipos'
import type { Ator } from '@/sessao/permissoes/ator'
import type { ContextoDoFaturamento } from '../../emitir/aFaturar'
import { normalizarAuditoria } from '../../emitir/configDaAuditoria'
import { contratosCobradosAqui } from '../../emitir/inicioDoFaturamento'
import { instrucoesParaFaturar, SEM_EMPRESA } from '../../emitir/linhaAFaturar'
import { retencoesDaEmissao } from '../../emitir/retencoesDaEmissao'
import { lerContextoDoFaturamento } from '../../emitir/servidor/contextoDoFaturamento'
import { podeMexerNoFaturamento } from '../../fechamento/travaFaturamento'
import { avisoDaEmpresaFechada } from '../../fiscal/empresaFechada'
import { avisoDoRegimeNovo } from '../../fiscal/regimeNovo'
import { problemasDaRegraDeRetencao } from '../../retencoes/regra'
import { comOVencimentoDeHoje } from '../../servidor/comOVencimentoDeHoje'
import { numerarFatura } from '../../servidor/numerarFatura'
import type { Contrato, Fatura } from '../../tipos'
import { alcancaOContrato } from '../alcancaOContrato'
import { clientesQueTeve, contratoNoMes } from '../contratoNoMes'
import { type NotaAReter, planejarFaturamentoRecorrente } from '../faturamentoRecorrente'
import { lerContratoNaMesa } from './contratoNaMesa'

/** A que nasceria emitida espera por alguém, que lê porquê. */
const aEsperar = (fatura: Fatura, achado: string): Fatura => ({
  ...fatura,
  status: 'Prevista',
  auditoria: { emTriagem: true, alertaAutomatico: false, achados: [...(fatura.auditoria?.achados ?? []), achado] },
})

/** O que, no cadastro, não deixa ninguém emiti-la à mão também não a deixa sair sozinha. */
function comOCadastroCompleto(fatura: Fatura, contrato: Contrato): Fatura {
  if (fatura.status !== 'Emitida') return fatura
  const faltas = [...(fatura.empresaId ? [] : [SEM_EMPRESA]), ...problemasDaRegraDeRetencao(contrato)]
  return faltas.length ? aEsperar(fatura, faltas.join('; ')) : fatura
}

const lerEmpresa = async (t: Transacao, raiz: string, id: string | undefined): Promise<Empresa | null> => {
  const empresa = id ? await t.ler<Empresa>(`${raiz}/empresas/${id}`) : null
  return empresa && { ...empresa, id: id! }
}

async function comAEmpresaAberta(t: Transacao, raiz: string, fatura: Fatura): Promise<Fatura> {
  if (fatura.status !== 'Emitida') return fatura
  const achado = avisoDaEmpresaFechada(await lerEmpresa(t, raiz, fatura.empresaId), fatura.competencia!)
  return achado ? aEsperar(fatura, achado) : fatura
}

/** Ninguém confere na que sai sozinha se o cliente, por a empresa ter mudado de regime, passou a reter outros tributos. */
async function comORegimeConferido(t: Transacao, raiz: string, fatura: Fatura, doContrato: readonly Fatura[]) {
  const { competencia = '', empresaId } = fatura
  if (fatura.status !== 'Emitida' && !fatura.auditoria?.emTriagem) return fatura
  const anterior = doContrato
    .filter(outra => faturaEmitidaOuPaga(outra) && !!outra.competencia && outra.competencia < competencia)
    .sort((a, b) => a.competencia!.localeCompare(b.competencia!))
    .at(-1)
  if (!anterior) return fatura
  const achado = avisoDoRegimeNovo(
    { competencia, empresa: await lerEmpresa(t, raiz, empresaId) },
    { competencia: anterior.competencia!, empresa: await lerEmpresa(t, raiz, anterior.empresaId || empresaId) },
  )
  return achado ? aEsperar(fatura, achado) : fatura
}

/** A que sai sozinha retém o que reteria se alguém a emitisse: pela lei, com a central do contador, e o ISS de cada cidade. */
async function contaDaDireta(
  t: Transacao,
  raiz: string,
  { contrato: gravado, clientes, hoje }: { contrato: Contrato; clientes: readonly Cliente[]; hoje: Dia },
  competencia: Mes,
  contexto: ContextoDoFaturamento,
) {
  if (!gravado.faturamento?.emitirDireto) return null
  const contrato = contratoNoMes(gravado, competencia)
  const filtros = [['clienteId', 'in', clientesQueTeve(gravado)]] satisfies Filtro[]
  const daEmissao = {
    ...contexto,
    contrato,
    hoje,
    postosDoCliente: await t.buscar<Posto>(`${raiz}/postos`, { filtros }),
    empresa: await lerEmpresa(t, raiz, contrato.empresaId),
    cliente: clientes.find(({ id }) => id === contrato.clienteId) ?? null,
  }
  return (nota: NotaAReter) => retencoesDaEmissao(nota, daEmissao)
}

type ContaDaDireta = Awaited<ReturnType<typeof contaDaDireta>>

const notaDaFatura = ({ valorCentavos, competencia = '', dataVencimento = '' }: Fatura): NotaAReter => ({
  brutoCentavos: valorCentavos,
  competencia,
  dataVencimento,
})

/** Ela já não passa por quem confira de que cidade é o ISS. */
function comOIssConferido(fatura: Fatura, conta: ContaDaDireta): Fatura {
  if (fatura.status !== 'Emitida' || !conta) return fatura
  const { bloqueio, issPorConferir } = conta(notaDaFatura(fatura))
  const achado = bloqueio ?? issPorConferir
  return achado ? aEsperar(fatura, achado) : fatura
}

/** O que não a segura, mas alguém tem de ler: a retenção que a lei ainda não diz, e o que o contrato manda pôr na fatura. */
function comOQueHaALer(fatura: Fatura, contrato: Contrato, conta: ContaDaDireta): Fatura {
  if (fatura.status !== 'Emitida') return fatura
  const porLer = [...(conta?.(notaDaFatura(fatura)).pendencias ?? []), ...instrucoesParaFaturar(contrato)]
  const achados = [...(fatura.auditoria?.achados ?? []), ...porLer]
  return porLer.length ? { ...fatura, auditoria: { emTriagem: false, alertaAutomatico: true, achados } } : fatura
}

/** Cria a fatura automática do mês de cada contrato; com `ator`, só dos que ele alcança. Repetir não cria outra. */
export async function faturarContratos(banco: Banco, ambiente: string, competencia: Mes, ator?: Ator) {
  const raiz = `orgs/${ambiente}`
  const base = await baseDoAmbiente(banco, ambiente)
  const contexto = await lerContextoDoFaturamento(banco, ambiente)

  async function faturar(t: Transacao, contratoId: string): Promise<'criada' | 'pulado' | { mesFechado: string }> {
    const mesa = await lerContratoNaMesa(t, raiz, contratoId, [competencia])
    if (!mesa) return 'pulado'
    const { contrato, travas, ...lidos } = mesa
    if (!contratosCobradosAqui([contrato], competencia, travas.cfgFat).length) return 'pulado'
    const auditoria = normalizarAuditoria(travas.cfgFat?.auditoria)
    const historico = { auditoria, historico: lidos.faturas, medicoesDoHistorico: lidos.medicoes }
    const conta = await contaDaDireta(t, raiz, mesa, competencia, contexto)
    const reter = (nota: NotaAReter) => {
      const retido = conta?.(nota)
      return retido && !retido.bloqueio ? retido : null
    }
    const [planejada] = planejarFaturamentoRecorrente(
      { ...lidos, ...historico, contratos: [contrato], competencia, reter },
      base,
    ).criar
    if (!planejada) return 'pulado'
    const completa = comOCadastroCompleto(planejada, contrato)
    const comORegime = await comORegimeConferido(t, raiz, comOIssConferido(completa, conta), lidos.faturas)
    const fatura = comOQueHaALer(
      await comAEmpresaAberta(t, raiz, comORegime),
      contratoNoMes(contrato, competencia),
      conta,
    )
    const { motivo } = podeMexerNoFaturamento({ ...travas, acao: 'criar', competencia })
    if (motivo) return { mesFechado: motivo }
    const emitida = fatura.status === 'Emitida' && {
      ...comOVencimentoDeHoje(fatura, lidos.hoje, lidos),
      ...(await numerarFatura(t, raiz, fatura.empresaId)),
    }
    criarComData({ t, raiz, ator }, 'faturas', emitida || fatura)
    return 'criada'
  }

  const contratos = await banco.buscar<Contrato>(`${raiz}/contratos`)
  const falhas: unknown[] = []
  let criadas = 0
  for (const { id } of contratos.filter(contrato => !ator || alcancaOContrato(ator, contrato, competencia))) {
    // Um contrato com defeito não deixa os outros sem fatura.
    const desfecho = await banco.transacao(t => faturar(t, id)).catch(erro => void falhas.push(erro))
    if (typeof desfecho === 'object') return { criadas, mesFechado: desfecho.mesFechado }
    if (desfecho === 'criada') criadas++
  }
  if (falhas.length) throw falhas[0]
  return { criadas, mesFechado: null }
}
