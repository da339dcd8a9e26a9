import { pendenciasEmOrdem, RecusaDoEsocial } from '@/cadastro/esocial/pendencia'
import { aindaSeDescarta } from '@/cadastro/esocial/situacoes'
import type { Funcionario } from '@/cadastro/tipos'
import { bloqueioDaConvivencia } from '../../empregador/convivencia'
import { COLECOES_DO_ESOCIAL } from '../../eventos/colecoes'
import { type MesaDoEsocial, semIndefinidos } from '../../eventos/servidor/mesa'
import { FaltamDados } from '../../eventos/servidor/montarEvento'
import { type RascunhoGuardado, retirarEvento } from '../../eventos/servidor/rascunhos'
import type { EventoPorGerar } from '../../porGerar'
import { fatoDeUmEvento } from '../../prazos/fatoDeUmEvento'
import type { EntradaDoEvento, EventoEsocial } from '../../tipos'
import { fichaNoVinculoDe } from '../contrato'
import { lerVinculo } from './vinculo'

/** Quem o servidor acompanha sozinho: ninguém com o eSocial desligado, ou ainda a cargo do sistema anterior. */
export const pessoaAcompanhada = async (mesa: MesaDoEsocial, funcionarioId: string) =>
  acompanhadaNoVinculo(mesa, await mesa.ler<Funcionario>('funcionarios', funcionarioId))

export async function acompanhadaNoVinculo(mesa: MesaDoEsocial, ficha: Funcionario | null) {
  if (!ficha?.empresaId || ficha.contratacaoCancelada) return null
  const ambiente = await mesa.ambiente(ficha.empresaId)
  if (ambiente === 'desligado') return null
  const empresa = await mesa.empresa(ficha.empresaId)
  if (bloqueioDaConvivencia({ ambiente, esocialDaEmpresa: empresa.esocial, codigo: 'S-2200' })) return null
  return { ficha, empresa, ambiente, ...(await lerVinculo(mesa, ficha, empresa.id, ambiente)) }
}

/** A ficha de agora e, de quem se transferiu, como era em cada empregador de onde veio, do último para o primeiro. */
export async function fichaEmCadaVinculo(mesa: MesaDoEsocial, ficha: Funcionario): Promise<Funcionario[]> {
  const fichas = [ficha]
  if (!ficha.transferenciaId) return fichas
  const vistas = new Set(await mesa.doEmpregador(ficha.empresaId))
  for (const { ultimoDia } of ficha.empresasAnteriores?.toReversed() ?? []) {
    const naOrigem = fichaNoVinculoDe(ficha, ultimoDia)
    if (!naOrigem.empresaId || vistas.has(naOrigem.empresaId)) continue
    for (const id of await mesa.doEmpregador(naOrigem.empresaId)) vistas.add(id)
    fichas.push(naOrigem)
  }
  return fichas
}

export async function emCadaVinculo(mesa: MesaDoEsocial, funcionarioId: string) {
  const ficha = await mesa.ler<Funcionario>('funcionarios', funcionarioId)
  const fichas = ficha ? await fichaEmCadaVinculo(mesa, ficha) : []
  return (await Promise.all(fichas.map(uma => acompanhadaNoVinculo(mesa, uma)))).filter(uma => uma !== null)
}

/** Dizem que o evento não é desta pessoa, e não que lhe falta um dado. */
const NAO_SE_ADMITE = ['pessoa.vinculo', 'pessoa.jaNoGoverno']

const caminhoDoPorGerar = ({ raiz }: MesaDoEsocial, { chave = '' }: EventoEsocial<object>) =>
  `${raiz}/${COLECOES_DO_ESOCIAL.porGerar}/${chave.replace(/[^\w-]/g, '_')}` as const

export async function esquecerPorGerar(mesa: MesaDoEsocial, evento: EventoEsocial<object>): Promise<void> {
  const caminho = caminhoDoPorGerar(mesa, evento)
  if (await mesa.t.ler(caminho)) mesa.t.apagar(caminho)
}

function anotarPorGerar(mesa: MesaDoEsocial, { evento, pendencias }: FaltamDados): void {
  const { codigo, ambiente, empresaId, rotulo, competencia, referencia = {}, origem } = evento
  const { registradaEm } = evento.entrada as EntradaDoEvento
  const faltas = pendenciasEmOrdem(pendencias).filter(({ gravidade }) => gravidade === 'impede')
  if (faltas.some(({ chave }) => NAO_SE_ADMITE.includes(chave))) return
  const funcionarioId = referencia.funcionarioId ?? null
  const fato = fatoDeUmEvento(evento)
  mesa.t.gravar(
    caminhoDoPorGerar(mesa, evento),
    semIndefinidos({
      codigo,
      ambiente,
      empresaId,
      funcionarioId,
      rotulo,
      competencia,
      referencia,
      origem,
      fato,
      registradaEm,
      faltas,
    }),
  )
}

/**
 * Ninguém espera a resposta de um gatilho: o que faltar fica escrito em `esocial_por_gerar`, e tenta-se de novo quando a
 * ficha ou a lotação mudarem, e todas as manhãs.
 */
export async function tentarSozinho(
  mesa: MesaDoEsocial,
  rascunho: Promise<RascunhoGuardado>,
): Promise<RascunhoGuardado | RecusaDoEsocial> {
  try {
    const feito = await rascunho
    await esquecerPorGerar(mesa, feito.evento)
    return feito
  } catch (erro) {
    if (!(erro instanceof RecusaDoEsocial)) throw erro
    if (erro instanceof FaltamDados) anotarPorGerar(mesa, erro)
    return erro
  }
}

/** A admissão que se ficou a dever por falta de dados. */
export async function admissaoPorGerar(
  mesa: MesaDoEsocial,
  { id, empresaId }: Pick<Funcionario, 'id' | 'empresaId'>,
  ambiente: string,
): Promise<EventoPorGerar | undefined> {
  const empresas = await mesa.doEmpregador(empresaId)
  const porGerar = await mesa.buscar<EventoPorGerar>(COLECOES_DO_ESOCIAL.porGerar, ['funcionarioId', '==', id])
  return porGerar.find(um => um.codigo === 'S-2200' && um.ambiente === ambiente && empresas.includes(um.empresaId))
}

/** O governo não o tem, e a fila não está com ele. */
export const estaParado = (evento: EventoEsocial<object>): boolean => aindaSeDescarta(evento) && !evento.emDuvida

/** Só da que o servidor pediu sozinho, por esse motivo: a que alguém pediu fica. */
export async function desistirDaExclusao(
  mesa: MesaDoEsocial,
  { id }: EventoEsocial,
  eventos: readonly EventoEsocial[],
  motivo: string,
  porque: string,
): Promise<void> {
  const exclusao = eventos.find(um => um.referencia?.eventoExcluidoId === id && um.motivo === motivo && estaParado(um))
  if (exclusao) await retirarEvento(mesa, exclusao, 'cancelado', porque)
}
