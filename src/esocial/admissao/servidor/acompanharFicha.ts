import { iguais } from '@nuvem/comum/consulta'
import type { Banco } from '@nuvem/servidor/banco'
import { mudancasOrdenadas } from '@/cadastro/contrato/vigenciaContratual'
import { RecusaDoEsocial } from '@/cadastro/esocial/pendencia'
import { estaDePe, estaEmAberto, estaFora } from '@/cadastro/esocial/situacoes'
import { estaDesligada, nuncaEntrou } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { diaNoFuso, hoje } from '@/data/calendario/fuso'
import { acompanharAfastamentos } from '../../afastamentos/servidor/acompanharAfastamentos'
import { COLECOES_DO_ESOCIAL } from '../../eventos/colecoes'
import { trocarDependencia } from '../../eventos/servidor/dependencias'
import { type MesaDoEsocial, naMesaDoServidor } from '../../eventos/servidor/mesa'
import { gerarRascunho, mesmaEntrada, retirarEvento } from '../../eventos/servidor/rascunhos'
import { cadastroEhDoEvento } from '../../eventos/servidor/refazer'
import type { EventoPorGerar } from '../../porGerar'
import type { EventoEsocial } from '../../tipos'
import { dadosAlteraveis } from '../alteracoes'
import { diaDaChegada, diaRetratadoNaAdmissao, ehDeContratoAnterior, referenciaDaPessoa } from '../contrato'
import { dadosPessoaisDaEntrada } from '../dadosPessoais'
import { diasDeMudanca, viradasMexidas } from '../diasDeMudanca'
import { NadaMudou } from './alteracao'
import { chegouDeOutroModo, corrigirAdmissaoAceita, soCorrigeOInicio } from './contratoInicial'
import { excluidasPelaSaida, excluirDepoisDaSaida, retirarDepoisDaSaida } from './depoisDaSaida'
import { descartarS2206DoDia, excluirS2206DoDia, manterS2206DoDia, temMudancaNoDia } from './mudancaDesfeita'
import { admissaoPorGerar, estaParado, pessoaAcompanhada, tentarSozinho } from './porContaPropria'

/** Quem é da casa há mais tempo pode já estar no governo: a admissão dessa pessoa é sempre alguém que pede. */
const DIAS_DE_RECEM_CHEGADO = 30

/** O dia em que o governo aceitou daqui o cadastro do empregador: quem chegou depois não foi admitido por outro sistema. */
async function enviaDaquiDesde(mesa: MesaDoEsocial, empresas: readonly string[], ambiente: string): Promise<Dia> {
  const aceitos = (await mesa.eventos(['empresaId', 'in', [...empresas]], ['codigo', '==', 'S-1000'])).flatMap(um =>
    um.ambiente === ambiente && um.aceitoEm ? diaNoFuso(um.aceitoEm) : [],
  )
  return aceitos.sort()[0] ?? '9999'
}

/**
 * A de quem chegou há pouco, ou já com a empresa a enviar por aqui, e a que se ficou a dever por falta de dados. De quem já saiu, só
 * essa: a ficha de outro tempo pode ter sido admitida, e desligada, por outro sistema. Não é de outro tempo a que até agora dizia que a
 * pessoa `desistira`.
 */
async function nasceSozinha(
  mesa: MesaDoEsocial,
  ficha: Funcionario,
  ambiente: string,
  desistira: boolean,
): Promise<boolean> {
  const chegada = diaDaChegada(ficha) ?? ''
  const ficou = desistira || !estaDesligada(ficha)
  if (ficou && chegada >= somarDias(hoje(), -DIAS_DE_RECEM_CHEGADO)) return true
  const empresas = await mesa.doEmpregador(ficha.empresaId)
  if (ficou && chegada > (await enviaDaquiDesde(mesa, empresas, ambiente))) return true
  return !!(await admissaoPorGerar(mesa, ficha, ambiente))
}

/** De outro empregador: a admissão de quem assim chega nasce com a transferência. */
const veioDeOutroEmpregador = ({ transferenciaId, esocial }: Funcionario): boolean =>
  !!transferenciaId && !!esocial?.transferencia

/** Também da que já se aprovou: iria em dobro. Quem esperava por ela não espera mais. */
async function desistirDaAdmissao(mesa: MesaDoEsocial, admissoes: readonly EventoEsocial[]): Promise<void> {
  for (const admissao of admissoes.filter(um => estaFora(um) && !um.substitui)) {
    await retirarEvento(mesa, admissao, 'cancelado', 'O governo já tem esta admissão, por outro sistema.')
    await trocarDependencia(mesa, admissao.id)
  }
}

const SEGUEM_A_ADMISSAO = ['S-2200', 'S-2205', 'S-2206', 'S-2230']

/** Aprovada mais tarde, admitiria quem nunca veio. A que o governo já tem só alguém a exclui. */
async function naoAdmitir(mesa: MesaDoEsocial, eventos: readonly EventoEsocial[]): Promise<void> {
  for (const evento of eventos)
    if (SEGUEM_A_ADMISSAO.includes(evento.codigo) && estaFora(evento) && !evento.substitui)
      await retirarEvento(mesa, evento, 'cancelado', 'A pessoa desistiu antes do primeiro dia.')
}

export async function acompanharAdmissao(mesa: MesaDoEsocial, funcionarioId: string, desistira = false): Promise<void> {
  const pessoa = await pessoaAcompanhada(mesa, funcionarioId)
  if (!pessoa) return
  const { ficha, empresa, ambiente, eventos, admissoes } = pessoa
  if (nuncaEntrou(ficha)) return naoAdmitir(mesa, eventos)
  if (ambiente === 'producao' && ficha.esocial?.admissaoNoGoverno) return desistirDaAdmissao(mesa, admissoes)
  const parada = admissoes.find(um => estaParado(um) && um.situacao !== 'rejeitado' && !soCorrigeOInicio(um))
  const nova =
    !eventos.some(({ codigo, situacao }) => codigo === 'S-2200' && situacao !== 'cancelado') &&
    !veioDeOutroEmpregador(ficha) &&
    (await nasceSozinha(mesa, ficha, ambiente, desistira))
  if (!parada && !nova) return
  const pedido = { codigo: 'S-2200', empresaId: empresa.id, referencia: referenciaDaPessoa(ficha) }
  const resultado = await tentarSozinho(mesa, gerarRascunho(mesa, pedido))
  // O rascunho que já não diz o que a ficha diz não pode ficar esperando uma aprovação.
  if (resultado instanceof RecusaDoEsocial && parada?.situacao === 'rascunho' && !veioDeOutroEmpregador(ficha))
    await retirarEvento(mesa, parada, 'cancelado', 'A ficha mudou, e com ela a admissão não se monta.')
}

/**
 * Indo para outro empregador, também a que já se aprovou e ainda não foi, e o que esperava por ela. A de um emprego que lá houve
 * continua a dever-se.
 */
async function cancelarAdmissaoNaEmpresa(
  mesa: MesaDoEsocial,
  funcionarioId: string,
  empresaId: string,
  depois: Funcionario | null | undefined,
): Promise<void> {
  const doEmpregador = await mesa.doEmpregador(empresaId)
  const continua = doEmpregador.includes(depois?.empresaId ?? '')
  // O que se preparou na matriz antes de a ficha passar à filial ficou lá.
  const saiDe = continua ? [empresaId] : doEmpregador
  const deLa = (await mesa.eventos(['referencia.funcionarioId', '==', funcionarioId])).filter(
    ({ empresaId: dele = '', referencia }) =>
      saiDe.includes(dele) && !ehDeContratoAnterior(depois ?? {}, referencia?.matricula),
  )
  const porIr = (evento: EventoEsocial) =>
    evento.situacao === 'rascunho' || (!continua && estaFora(evento) && !evento.substitui)
  const admissoes = deLa.filter(evento => evento.codigo === 'S-2200' && estaDePe(evento))
  const nuncaFoi = !continua && admissoes.length > 0 && admissoes.every(porIr)
  for (const evento of deLa)
    if ((nuncaFoi ? SEGUEM_A_ADMISSAO : ['S-2200']).includes(evento.codigo) && porIr(evento))
      await retirarEvento(mesa, evento, 'cancelado', 'A ficha não é mais desta empresa.')
    else if (!continua && evento.codigo === 'S-2200' && evento.situacao === 'enviado')
      mesa.mudarEvento(evento.id, { fichaMudou: true })
}

export async function acompanharAlteracao(
  mesa: MesaDoEsocial,
  funcionarioId: string,
  codigo: string,
  dia: Dia,
): Promise<void> {
  const pessoa = await pessoaAcompanhada(mesa, funcionarioId)
  if (!pessoa?.admitida) return
  const { ficha, empresa, eventos, admissoes } = pessoa
  const primeiro = diaRetratadoNaAdmissao(ficha, empresa)
  // A mudança de antes da chegada, registrada depois de a admissão ir sem ela, conta-se do primeiro dia aqui.
  const foiSemEla = dia < primeiro && admissoes.some(({ situacao }) => situacao === 'aceito')
  const dtAlteracao = foiSemEla ? primeiro : dia
  if (dtAlteracao < primeiro) return
  const pedido = { codigo, empresaId: empresa.id, referencia: referenciaDaPessoa(ficha), origem: { dtAlteracao } }
  const resultado = await tentarSozinho(mesa, gerarRascunho(mesa, pedido, excluidasPelaSaida(eventos)))
  if (!(resultado instanceof RecusaDoEsocial)) return
  const voltou = resultado instanceof NadaMudou
  const motivo = voltou
    ? 'A ficha voltou ao que o governo já tem.'
    : 'A ficha mudou, e com ela a alteração não se monta.'
  for (const evento of eventos)
    if (evento.codigo === codigo && evento.entrada?.dtAlteracao === dtAlteracao && estaParado(evento))
      if (voltou || evento.situacao === 'rascunho') await retirarEvento(mesa, evento, 'cancelado', motivo)
}

const dadosDe = (ficha: Funcionario) => dadosAlteraveis(dadosPessoaisDaEntrada(ficha))

const termosComData = ({ salarioCentavos, cargo, esocial }: Funcionario) => ({
  salarioCentavos,
  cargo,
  jornada: esocial?.jornada,
})

/** O que muda no contrato sem ganhar data na ficha. */
const termosSemData = ({ esocial = {} }: Funcionario) => ({
  dtBase: esocial.dtBase,
  sindicato: esocial.cnpjSindCategProf || undefined,
})

const DESDE_SEMPRE = '0000-01-01'

type Alteracao = [codigo: string, dia: Dia]

/** Os S-2206 de depois de uma mudança registrada tarde, ou desfeita, dizem o contrato como era sem isso. */
export function alteracoesDepoisDe(eventos: readonly EventoEsocial[], dia: Dia | undefined): Dia[] {
  const deSaida = eventos.filter(um => um.codigo === 'S-3000' && estaEmAberto(um))
  return eventos.flatMap(({ id, codigo, situacao, entrada }) => {
    const conta = codigo === 'S-2206' && (situacao === 'aceito' || situacao === 'rascunho')
    const sai = deSaida.some(({ referencia }) => referencia?.eventoExcluidoId === id)
    return conta && !sai && dia && entrada?.dtAlteracao && entrada.dtAlteracao > dia ? entrada.dtAlteracao : []
  })
}

/**
 * O que hoje se completa na ficha já era assim antes: chega à alteração que esperava por isso, e à primeira de quem outro sistema
 * declarou, que diria ao governo o contrário.
 */
async function alteracoesQueSeCompletam(
  mesa: MesaDoEsocial,
  id: string,
  eventos: readonly EventoEsocial[],
): Promise<Dia[]> {
  const porGerar = await mesa.buscar<EventoPorGerar>(COLECOES_DO_ESOCIAL.porGerar, ['funcionarioId', '==', id])
  const esperam = porGerar.flatMap(({ codigo, fato }) => (codigo === 'S-2205' && fato.dia) || [])
  const primeiras = eventos.flatMap(({ codigo, situacao, entrada }) =>
    codigo === 'S-2205' && situacao === 'rascunho' && entrada?.primeiraDaqui ? (entrada.dtAlteracao ?? []) : [],
  )
  return [...esperam, ...primeiras]
}

/** `desde` é o primeiro dia cuja mudança de contrato nasceu ou foi corrigida; `desfeitas`, os das que sumiram. */
async function alteracoesDevidas(
  mesa: MesaDoEsocial,
  antes: Funcionario,
  depois: Funcionario,
  desde: Dia | undefined,
  desfeitas: readonly Dia[],
): Promise<Alteracao[]> {
  const pessoa = await pessoaAcompanhada(mesa, depois.id)
  if (!pessoa?.admitida) return []
  const { ficha, admissoes, eventos } = pessoa
  // Enquanto a admissão não sai daqui, é ela que leva a correção.
  const saiu = !admissoes.some(estaParado)
  const doContrato = mudancasOrdenadas(ficha.vigenciasContratuais).map(({ aPartirDe }) => aPartirDe)
  const viradas = viradasMexidas(antes, depois)
  const comOutra = await Promise.all(desfeitas.map(dia => temMudancaNoDia(mesa, ficha, dia)))
  const dias = [
    ...doContrato.filter(dia => desde && dia >= desde),
    // Do dia cuja mudança se desfez pode ter ficado a do vínculo, ou a do posto.
    ...desfeitas.filter((_, i) => comOutra[i]),
    ...viradas.filter(Boolean),
  ]
  const semData = saiu && (viradas.includes('') || !mesmaEntrada(termosSemData(antes), termosSemData(depois)))
  // O que mudou sem data tem de chegar ao rascunho que ainda o leva errado.
  const emRascunho = eventos.filter(({ codigo, situacao }) => codigo === 'S-2206' && situacao === 'rascunho')
  const corrigida = !desde && !mesmaEntrada(termosComData(antes), termosComData(depois))
  const refeitos = corrigida ? emRascunho.flatMap(({ entrada }) => entrada?.dtAlteracao ?? []) : []
  // O salário com que a pessoa entrou, se estava errado, também vai errado nas alterações que o governo já tem.
  const [mexeuEm] = [...dias, ...desfeitas, ...(chegouDeOutroModo(antes, depois) ? [DESDE_SEMPRE] : [])].sort()
  const devidas = [
    ...new Set([...dias, ...alteracoesDepoisDe(eventos, mexeuEm), ...refeitos, ...(semData ? [hoje()] : [])]),
  ]
    .sort()
    .map((dia): Alteracao => ['S-2206', dia])
  if (!saiu || mesmaEntrada(dadosDe(antes), dadosDe(depois))) return devidas
  const doCadastro = new Set([...(await alteracoesQueSeCompletam(mesa, depois.id, eventos)), hoje()])
  return [...devidas, ...[...doCadastro].sort().map((dia): Alteracao => ['S-2205', dia])]
}

/** Deixa no governo as mudanças de contrato que a saída de agora ainda deixa valer. */
async function acompanharSaida(banco: Banco, orgId: string, id: string): Promise<void> {
  const passo = <R>(corpo: (mesa: MesaDoEsocial) => Promise<R>) => naMesaDoServidor(banco, orgId, corpo)
  // Uma transação não vê o que gravou: a exclusão do aceito só se pede com a correção dele já fora do caminho.
  await passo(mesa => retirarDepoisDaSaida(mesa, id))
  for (const dia of await passo(mesa => excluirDepoisDaSaida(mesa, id)))
    await passo(mesa => acompanharAlteracao(mesa, id, 'S-2206', dia))
}

const mudouASaida = (antes: Funcionario, depois: Funcionario): boolean =>
  (antes.desligamentoEm || '') !== (depois.desligamentoEm || '')

/** Um passo por transação: cada alteração se compara com a que o passo anterior gravou. */
export async function acompanharFicha(
  banco: Banco,
  orgId: string,
  id: string,
  antes: Funcionario | null | undefined,
  depois: Funcionario | null | undefined,
): Promise<void> {
  const passo = <R>(corpo: (mesa: MesaDoEsocial) => Promise<R>) => naMesaDoServidor(banco, orgId, corpo)
  const saiuDe = antes?.empresaId !== depois?.empresaId && antes?.empresaId
  const corrigida = saiuDe && !antes.transferenciaId && !depois?.transferenciaId
  if (corrigida) await passo(mesa => cancelarAdmissaoNaEmpresa(mesa, id, saiuDe, depois))
  if (!depois) return
  await passo(mesa => acompanharAdmissao(mesa, id, !!antes && nuncaEntrou(antes)))
  if (corrigida) await acompanharAfastamentos(banco, orgId, id)
  if (!antes) return
  if (saiuDe || mudouASaida(antes, depois)) await acompanharSaida(banco, orgId, id)
  const continua = saiuDe && (await passo(mesa => mesa.doEmpregador(saiuDe))).includes(depois.empresaId ?? '')
  if (saiuDe && !continua) return mudancasDepoisDaAdmissao(banco, orgId, id)
  const [velhas, novas] = [
    mudancasOrdenadas(antes.vigenciasContratuais),
    mudancasOrdenadas(depois.vigenciasContratuais),
  ]
  const sumidas = velhas.filter(velha => !novas.some(({ aPartirDe }) => aPartirDe === velha.aPartirDe))
  const mexidas = novas.filter(nova => !velhas.some(velha => iguais(velha, nova)))
  await passo(mesa => anotarOQueMudou(mesa, antes, { ...depois, id }))
  for (const { aPartirDe } of sumidas) {
    await passo(mesa => descartarS2206DoDia(mesa, id, aPartirDe))
    await passo(mesa => excluirS2206DoDia(mesa, id, aPartirDe, mexidas[0]?.aPartirDe))
  }
  for (const { aPartirDe } of mexidas) await passo(mesa => manterS2206DoDia(mesa, id, aPartirDe))
  const desde = mexidas[0]?.aPartirDe
  const desfeitas = sumidas.map(({ aPartirDe }) => aPartirDe)
  const devidas = await passo(mesa => alteracoesDevidas(mesa, antes, { ...depois, id }, desde, desfeitas))
  for (const [codigo, dia] of devidas) await passo(mesa => acompanharAlteracao(mesa, id, codigo, dia))
  if (chegouDeOutroModo(antes, depois)) await passo(mesa => corrigirAdmissaoAceita(mesa, id))
}

/** O que já saiu daqui não se reescreve: quando o governo responder, compara-se com a ficha e com o posto. */
export function anotarNosQueSairam(
  mesa: MesaDoEsocial,
  eventos: readonly EventoEsocial[],
  codigos: readonly unknown[],
): void {
  for (const { id, codigo, situacao, fichaMudou } of eventos)
    if (codigos.includes(codigo) && ['na_fila', 'enviado', 'rejeitado'].includes(situacao) && !fichaMudou)
      mesa.mudarEvento(id, { fichaMudou: true })
}

async function anotarOQueMudou(mesa: MesaDoEsocial, antes: Funcionario, depois: Funcionario): Promise<void> {
  const contrato = (ficha: Funcionario) => [termosComData(ficha), termosSemData(ficha), ficha.vigenciasContratuais]
  const mudaram = [
    chegouDeOutroModo(antes, depois) && 'S-2200',
    !mesmaEntrada(dadosDe(antes), dadosDe(depois)) && 'S-2205',
    (viradasMexidas(antes, depois).length > 0 ||
      mudouASaida(antes, depois) ||
      !mesmaEntrada(contrato(antes), contrato(depois))) &&
      'S-2206',
  ]
  if (!mudaram.some(Boolean)) return
  const { eventos = [] } = (await pessoaAcompanhada(mesa, depois.id)) ?? {}
  anotarNosQueSairam(mesa, eventos, mudaram)
}

/**
 * O que mudou na ficha enquanto o evento estava com o governo só agora se pode dizer: a mudança desfeita se exclui, a corrigida
 * se retifica, e a que ele recusou já não espera por ninguém, se deixou de ser devida. Um S-2205 leva os dados de agora: havendo outro
 * depois, é esse que os conta.
 */
export async function acompanharResposta(banco: Banco, orgId: string, evento: EventoEsocial): Promise<void> {
  const { id, codigo, situacao, referencia, entrada = {} } = evento
  const [funcionarioId, dia] = [referencia?.funcionarioId, entrada.dtAlteracao]
  const passo = <R>(corpo: (mesa: MesaDoEsocial) => Promise<R>) => naMesaDoServidor(banco, orgId, corpo)
  const ehDaFicha = await passo(mesa => cadastroEhDoEvento(mesa, evento))
  // Recusada onde a pessoa já não está, a admissão não se manda outra vez, nem o que esperava por ela.
  if (codigo === 'S-2200' && situacao === 'rejeitado' && funcionarioId && evento.empresaId && !ehDaFicha)
    await passo(async mesa => {
      const ficha = await mesa.ler<Funcionario>('funcionarios', funcionarioId)
      await cancelarAdmissaoNaEmpresa(mesa, funcionarioId, evento.empresaId!, ficha)
    })
  if (funcionarioId && ['S-2206', 'S-3000'].includes(codigo)) await acompanharSaida(banco, orgId, funcionarioId)
  if (funcionarioId && [codigo, referencia?.codigoExcluido].includes('S-2200'))
    await passo(mesa => corrigirAdmissaoAceita(mesa, funcionarioId))
  if (!funcionarioId || !dia || !ehDaFicha) return
  if (entrada.registradaEm) {
    if (situacao === 'rejeitado') await passo(mesa => descartarS2206DoDia(mesa, funcionarioId, dia))
    await passo(mesa => excluirS2206DoDia(mesa, funcionarioId, dia))
  }
  await passo(async mesa => {
    const pessoa = await pessoaAcompanhada(mesa, funcionarioId)
    if (!pessoa?.eventos.some(um => um.id === id)) return
    const desfeita = entrada.registradaEm && !(await temMudancaNoDia(mesa, pessoa.ficha, dia))
    const contaOutro =
      codigo === 'S-2205' &&
      pessoa.eventos.some(um => um.codigo === codigo && estaDePe(um) && (um.entrada?.dtAlteracao ?? '') > dia)
    if (!desfeita && !contaOutro) await acompanharAlteracao(mesa, funcionarioId, codigo, dia)
  })
}

/** A admissão retrata o primeiro dia: as mudanças que a ficha já tinha, ou ganhou noutra empresa, vêm em seguida. */
export async function mudancasDepoisDaAdmissao(banco: Banco, orgId: string, funcionarioId: string): Promise<void> {
  const ficha = await banco.ler<Funcionario>(`orgs/${orgId}/funcionarios/${funcionarioId}`)
  for (const dia of ficha ? diasDeMudanca(ficha) : [])
    await naMesaDoServidor(banco, orgId, mesa => acompanharAlteracao(mesa, funcionarioId, 'S-2206', dia))
}
