/*
 * Moves a person from one company to another from the day after their last day at the origin. The
 * request is checked against everything read about the person, then a transfer and the matching
 * change to the record are built in memory. Between different employers, an S-2299 draft is
 * attempted for the origin and an S-2200 for the destination, in that order. The outcome of each
 * side is stored in the transfer, which is created along with the record's update and a note in
 * each company. A side that cannot be generated does not stop the move.
 */
import { novoId } from '@nuvem/comum/caminhos'
import { z } from 'zod'
import type { Ferias } from '@/afastamentos/tipos'
import { saoOMesmoEmpregador } from '@/cadastro/empresas/mesmoEmpregador'
import { fraseDaRecusa, RecusaDoEsocial } from '@/cadastro/esocial/pendencia'
import { acaoDoEsocial } from '@/cadastro/esocial/servidor/acao'
import type { Empresa, Funcionario } from '@/cadastro/tipos'
import { type Dia, ehDiaIso, mesAnterior, somarDias } from '@/data/calendario/dias'
import { agoraEmISO, hoje } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { mudarComData } from '@/data/servidor/mesa'
import { umId } from '@/data/servidor/umId'
import { limparDocumento } from '@/data/texto/documento'
import { conferirLimites } from '@/sessao/servidor/limites'
import { matriculaNoEsocial } from '../../../admissao/contrato'
import { rascunhoDaAdmissao } from '../../../admissao/servidor/cadastroDaPessoa'
import { bloqueioDaConvivencia } from '../../../empregador/convivencia'
import { COLECOES_DO_ESOCIAL } from '../../../eventos/colecoes'
import { type MesaDoEsocial, naMesa, semIndefinidos } from '../../../eventos/servidor/mesa'
import { guardarRascunho } from '../../../eventos/servidor/rascunhos'
import type { Rascunho } from '../../../eventos/servidor/tipoDeEvento'
import { rascunhoDaSaidaPorTransferencia } from '../../desligamento/rascunhoDoDesligamento'
import { lerPessoa, mesaDaSaida } from '../../servidor/daPessoa'
import { examinarTransferencia } from '../conferirTransferencia'
import type { LadoDaTransferencia, TransferenciaEntreEmpresas } from '../transferencia'
import { folhasFechadasDesde } from './folhasFechadas'

const entrada = z.object({
  funcionarioId: umId,
  empresaId: umId,
  empresaDestinoId: umId,
  ultimoDiaNaOrigem: z.string().refine(ehDiaIso),
})

/**
 * Gathers the person, both companies, holidays and closed payrolls, and lets examinarTransferencia
 * give a single verdict. A refusal is thrown before any event is drafted or any record written, so
 * callers get back only a transfer that passed.
 */
async function lerEConferir(
  mesa: MesaDoEsocial,
  { empresaDestinoId, ultimoDiaNaOrigem, ...pedido }: z.output<typeof entrada>,
) {
  const { ficha, empresa: empresaOrigem, eventos } = await lerPessoa(mesa, pedido)
  const empresaDestino = await mesa.empresa(empresaDestinoId)
  // Closed payrolls matter from the month of the first day at the destination. A last day of
  // 2024-03-31 gives 2024-04-01, so the search starts at 2024-04; a last day of 2024-03-15 starts
  // it at 2024-03.
  const { recusa } = examinarTransferencia({
    ficha,
    empresaOrigem,
    empresaDestino,
    ultimoDiaNaOrigem,
    hoje: hoje(),
    afastamentos: eventos,
    ferias: await mesa.buscar<Ferias>('ferias', ['funcionarioId', '==', ficha.id]),
    fechadas: await folhasFechadasDesde(mesa, empresaOrigem.id, ficha.id, somarDias(ultimoDiaNaOrigem, 1).slice(0, 7)),
  })
  if (recusa) throw new RecusaDoEsocial(recusa)
  return { ficha, origem: empresaOrigem, destino: empresaDestino }
}

/** A admissão que o sistema anterior mandou era a da origem: não vale no destino. */
function mudancaNaFicha(ficha: Funcionario, origem: Empresa, registro: TransferenciaEntreEmpresas) {
  const { id: transferenciaId, empresaDestinoId: empresaId, dtTransf, ultimoDiaNaOrigem: ultimoDia } = registro
  // Taking admissaoNoGoverno out here keeps it from being copied into the new esocial block; its
  // old value lives on in the transfer's fichaAntes.
  const { admissaoNoGoverno: _, ...esocial } = ficha.esocial ?? {}
  const matricula = matriculaNoEsocial(ficha)
  // The month before the one of arrival: a dtTransf of 2024-04-01 gives 2024-03, and so does
  // 2024-04-16.
  const ate = mesAnterior(dtTransf.slice(0, 7))
  const passagem = { transferenciaId, empresaId: origem.id, ate, ultimoDia, ...(matricula && { matricula }) }
  const anteriores = ficha.empresasAnteriores ?? []
  // With the same employer the returned change has no esocial key, so that block of the record
  // stays as it is and only the company, the transfer id and the history move.
  if (registro.mesmoEmpregador)
    return { empresaId, transferenciaId, empresasAnteriores: [...anteriores, { ...passagem, mesmoEmpregador: true }] }
  const daOrigem = { cnpjAnterior: limparDocumento(origem.cnpj), matriculaAnterior: matricula! }
  return {
    empresaId,
    transferenciaId,
    esocial: { ...esocial, transferencia: { tpAdmissao: '2', ...daOrigem, dtTransf } },
    empresasAnteriores: [...anteriores, passagem],
  }
}

/** A pessoa muda de empresa mesmo que o evento de um lado não se deixe montar. */
async function gerarLado(
  mesa: MesaDoEsocial,
  codigo: string,
  { id, esocial }: Empresa,
  preparar: () => Rascunho | Promise<Rascunho>,
): Promise<LadoDaTransferencia> {
  // The environment and the coexistence block are settled before preparar is called, so no draft
  // is built for a side that would not use it.
  const ambiente = await mesa.ambiente(id)
  if (ambiente === 'desligado') return { situacao: 'desligado' }
  const motivo = bloqueioDaConvivencia({ ambiente, esocialDaEmpresa: esocial, codigo })
  if (motivo) return { situacao: 'nao_gerado', motivo }
  try {
    // preparar runs inside the try, so a refusal raised while building the draft is handled just
    // like one raised while saving it.
    const { desfecho, evento } = await guardarRascunho(mesa, codigo, id, await preparar())
    // 'igual' counts as success too: the event already there is the one this side points to. Other
    // outcomes leave the side as nao_gerado, with a reason to show.
    if (['criado', 'atualizado', 'igual'].includes(desfecho)) return { eventoId: evento.id, situacao: evento.situacao }
    return { situacao: 'nao_gerado', motivo: `esta empresa já mandou um ${codigo} da pessoa com a mesma matrícula.` }
  } catch (erro) {
    // Only a RecusaDoEsocial becomes a reason on this side. Other errors go up and abort the whole
    // transfer.
    if (erro instanceof RecusaDoEsocial) return { situacao: 'nao_gerado', motivo: fraseDaRecusa(erro) }
    throw erro
  }
}

/**
 * The id is generated here rather than at the write because the person's record and the origin's
 * draft are built from this object beforehand. dtTransf is the last day plus one: 2024-02-29 gives
 * 2024-03-01. fichaAntes must be copied from the unchanged ficha, since undoing relies on it.
 */
const novoRegistro = (
  ficha: Funcionario,
  origem: Empresa,
  destino: Empresa,
  ultimoDiaNaOrigem: Dia,
  feitaPor: string,
) => ({
  id: novoId(),
  funcionarioId: ficha.id,
  situacao: 'feita' as const,
  empresaOrigemId: origem.id,
  empresaDestinoId: destino.id,
  ...(saoOMesmoEmpregador(origem, destino) && { mesmoEmpregador: true }),
  ultimoDiaNaOrigem,
  feitaPor,
  dtTransf: somarDias(ultimoDiaNaOrigem, 1),
  feitaEm: agoraEmISO(),
  fichaAntes: {
    transferenciaId: ficha.transferenciaId,
    transferencia: ficha.esocial?.transferencia,
    admissaoNoGoverno: ficha.esocial?.admissaoNoGoverno,
  },
})

interface Transferida {
  ficha: Funcionario
  /**
   * What will be written over ficha; the two are kept apart so the origin's event can use the old
   * state and the destination's the new one.
   */
  mudanca: Partial<Funcionario>
  registro: TransferenciaEntreEmpresas
  origem: Empresa
  destino: Empresa
}

async function gerarOsDois(mesa: MesaDoEsocial, { ficha, mudanca, registro, origem, destino }: Transferida) {
  const saida = () => rascunhoDaSaidaPorTransferencia(ficha, registro, destino)
  // The origin goes first because the destination's draft may have to name its event as a
  // dependency.
  const esocialOrigem = await gerarLado(mesa, 'S-2299', origem, saida)
  // The dependency is set only when both companies use the same environment and the origin did
  // produce an event. With one in producao and the other in restrita, dependeDe stays empty.
  const juntas = (await mesa.ambiente(origem.id)) === (await mesa.ambiente(destino.id))
  const dependeDe = juntas && esocialOrigem.eventoId ? [esocialOrigem.eventoId] : []
  // The record has not been saved yet, so the change is laid over it here; otherwise the admission
  // would be built from the origin's data.
  const chegada = async () => ({
    ...(await rascunhoDaAdmissao(mesa, { ...ficha, ...mudanca }, destino)),
    dependeDe,
  })
  return { esocialOrigem, esocialDestino: await gerarLado(mesa, 'S-2200', destino, chegada) }
}

export default acaoDoEsocial({
  entrada,
  async executar(pedido, contexto) {
    await conferirLimites(contexto, { empresa: pedido.empresaDestinoId })
    return naMesa(contexto, async mesa => {
      const { ficha, origem, destino } = await lerEConferir(mesa, pedido)
      const registro = novoRegistro(ficha, origem, destino, pedido.ultimoDiaNaOrigem, contexto.ator.nome)
      const mudanca = mudancaNaFicha(ficha, origem, registro)
      // Moves within one employer generate no events, so esocialOrigem and esocialDestino are
      // absent from the stored transfer.
      const lados = registro.mesmoEmpregador
        ? {}
        : await gerarOsDois(mesa, { ficha, mudanca, registro, origem, destino })
      // The id becomes the document's path and is left out of its fields.
      const { id, ...dados } = { ...registro, ...lados }
      mesa.t.criar(`${mesa.raiz}/${COLECOES_DO_ESOCIAL.transferencias}/${id}`, semIndefinidos(dados))
      mudarComData(mesaDaSaida(mesa, ficha.id), 'funcionarios', ficha, mudanca)
      const texto = `${ficha.nome}, de ${origem.nome} para ${destino.nome}, em ${diaBr(registro.dtTransf)}`
      for (const empresa of [origem, destino]) mesa.anotar('transferir', empresa.id, texto)
      return { transferenciaId: id }
    })
  },
})
