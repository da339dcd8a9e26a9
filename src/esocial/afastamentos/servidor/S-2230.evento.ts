/*
 * Prepares the draft of an S-2230 requested for one person, either typed in the central or taken
 * from a record of the cadastro. Both ways end in a Pedido, with the id and the entrada of the
 * leave. preparar then checks the start day against the contract, checks overlap when the request
 * came from the central, and decides which part goes: the whole leave, the start or the end. What
 * can't go is refused with a RecusaDoEsocial whose text tells the user why. Building the XML is
 * left to montarS2230.
 */
import { z } from 'zod'
import { motivosDeAfastamento } from '@/cadastro/dominios'
import { MANDATO_SINDICAL } from '@/cadastro/esocial/codigosDeAfastamento'
import { RecusaDoEsocial } from '@/cadastro/esocial/pendencia'
import { estaDePe } from '@/cadastro/esocial/situacoes'
import type { Funcionario } from '@/cadastro/tipos'
import { ehDiaIso } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { limparDocumento } from '@/data/texto/documento'
import { porQueNaoValeNoDia } from '../../admissao/alteracoes'
import { pessoaAdmitida } from '../../admissao/servidor/vinculo'
import type { MesaDoEsocial } from '../../eventos/servidor/mesa'
import { tipoDeEvento } from '../../eventos/servidor/tipoDeEvento'
import type { EventoEsocial, OrigemDoEvento } from '../../tipos'
import { type AfastamentoDevido, afastamentoDoRegistro } from '../afastamentosDaPessoa'
import {
  type EntradaDoAfastamento,
  ehDoAfastamento,
  entradaDoAfastamento,
  terminoInformado,
} from '../entradaDoAfastamento'
import { montarS2230 } from '../montarS2230'
import {
  CAMPO_DA_ORIGEM,
  type ParteDoAfastamento,
  partesDevidas,
  rascunhoDoAfastamento,
} from '../rascunhoDoAfastamento'
import { registrosDaPessoa } from './registrosDaPessoa'
import { fichaDoAfastamento } from './vinculoDoAfastamento'

/**
 * Zod drops the keys not listed here, and the parsed result is what stays as the event's `origem`.
 * An end that is '', null or absent means the leave is still open.
 */
const formularioDaCentral = z.object({
  tipo: z.literal('central'),
  afastamentoId: z.string().regex(/^[\w-]{1,60}$/),
  codMotAfast: z.string().refine(pedido => motivosDeAfastamento.some(({ codigo }) => codigo === pedido)),
  inicio: z.string().refine(ehDiaIso),
  fim: z.union([z.literal(''), z.string().refine(ehDiaIso)]).nullish(),
  observacao: z.string().trim().max(255).nullish(),
  infoMesmoMtv: z.enum(['S', 'N']).nullish(),
  tpAcidTransito: z.enum(['1', '2', '3']).nullish(),
  cnpjSind: z.string().max(30).optional(),
  infOnusRemun: z.string().max(1).optional(),
})

/**
 * `origem` is filled only by daCentral. Its presence asks for the overlap check, and its absence
 * lets rascunhoDoAfastamento compose the origin from the record's id.
 */
type Pedido = AfastamentoDevido & { origem?: OrigemDoEvento }

/** O governo recusa um afastamento que comece dentro de outro. */
function conferirQueNaoSeSobrepoe({ id, entrada }: AfastamentoDevido, eventos: readonly EventoEsocial[]): void {
  // The leave's own events are left out, or correcting it would clash with itself.
  const outros = eventos.filter(um => um.codigo === 'S-2230' && estaDePe(um) && !ehDoAfastamento(um, 'central', id))
  const afastamentos = outros as EventoEsocial<Partial<EntradaDoAfastamento>>[]
  for (const outro of afastamentos) {
    // Events with just an end have no start and raise no clash themselves, but they stay in the
    // list because terminoInformado looks there for the end of a leave sent while open.
    const de = outro.entrada?.inicio?.dtIniAfast
    const ate = terminoInformado(outro, afastamentos)
    // Both ends count as days of leave. Against one from 2024-05-01 to 2024-05-10, a start on
    // 2024-05-10 is refused and one on 2024-05-11 passes. A new leave without an end reaches any
    // later start, and an existing one without an end reaches any later day.
    if (de && de <= (entrada.fim?.dtTermAfast ?? de) && (!ate || ate >= entrada.inicio.dtIniAfast))
      throw new RecusaDoEsocial(`Esta pessoa já tem um afastamento desde ${diaBr(de)} que pega esses dias.`)
  }
}

function daCentral(origem: OrigemDoEvento, ficha: Funcionario, empresaId: string): Pedido {
  // safeParse does not throw: a failure in whichever field leaves `data` undefined and gives the
  // same message.
  const { data } = formularioDaCentral.safeParse(origem)
  if (!data) throw new RecusaDoEsocial('Diga o motivo do afastamento e dias válidos de início e de término.')
  const { afastamentoId, codMotAfast, inicio, fim, observacao, infoMesmoMtv, tpAcidTransito, infOnusRemun = '' } = data
  if (fim && fim < inicio) throw new RecusaDoEsocial('O término do afastamento vem antes do início.')
  // Empty optional fields are left out instead of going in as null or ''. The union's CNPJ and the
  // payer enter only with the code of the union mandate, even if the form sent them with another.
  const comeco = {
    dtIniAfast: inicio,
    codMotAfast,
    ...(observacao && { observacao }),
    ...(infoMesmoMtv && { infoMesmoMtv }),
    ...(tpAcidTransito && { tpAcidTransito }),
    ...(codMotAfast === MANDATO_SINDICAL && { cnpjSind: limparDocumento(data.cnpjSind), infOnusRemun }),
  }
  return { id: afastamentoId, entrada: entradaDoAfastamento(ficha, empresaId, 'central', comeco, fim), origem: data }
}

async function doCadastro(
  mesa: MesaDoEsocial,
  origem: OrigemDoEvento,
  ficha: Funcionario,
  empresaId: string,
): Promise<Pedido> {
  const { tipo } = origem
  // A request without `origem` arrives as {} and is refused here. Past this test `tipo` is one of
  // the three origins that afastamentoDoRegistro knows how to build.
  if (tipo !== 'ausencia' && tipo !== 'ferias' && tipo !== 'escala_zerada')
    throw new RecusaDoEsocial('Diga de que atestado, férias ou escala zerada sai o afastamento.')
  const id = String(origem[CAMPO_DA_ORIGEM[tipo]] ?? '')
  const { entrada, motivo } = afastamentoDoRegistro(tipo, id, await registrosDaPessoa(mesa, ficha, empresaId))
  if (!entrada) throw new RecusaDoEsocial(motivo)
  return { id, entrada }
}

/**
 * An accepted start without an end stays as 'inicio', since a rectification can't add the end. In
 * other situations the event is redone whole and may take the end that the record has now.
 */
function parteDoEvento({ entrada, situacao }: EventoEsocial<EntradaDoAfastamento>): ParteDoAfastamento {
  if (!entrada?.inicio) return 'termino'
  return situacao === 'aceito' && !entrada.fim ? 'inicio' : 'inteiro'
}

export default tipoDeEvento<EntradaDoAfastamento>({
  montar: montarS2230,
  depoisDeAceito: 'retifica',
  async preparar({ empresa, ambiente, referencia, origem, anterior }, mesa) {
    const { ficha, eventos } = await pessoaAdmitida(mesa, referencia, empresa.id, ambiente, atual =>
      fichaDoAfastamento(mesa, atual, origem),
    )
    const pedido =
      origem?.tipo === 'central'
        ? daCentral(origem, ficha, empresa.id)
        : await doCadastro(mesa, origem ?? {}, ficha, empresa.id)
    const foraDoContrato = porQueNaoValeNoDia(ficha, pedido.entrada.inicio.dtIniAfast)
    if (foraDoContrato) throw new RecusaDoEsocial(foraDoContrato)
    if (pedido.origem) conferirQueNaoSeSobrepoe(pedido, eventos)
    // When start and end are both due, this draft takes the first, the start; the end needs an
    // event of its own.
    const parte = anterior ? parteDoEvento(anterior) : partesDevidas(pedido, eventos)[0]
    // Without this refusal rascunhoDoAfastamento, finding no end, would put the start back in a
    // draft meant for the end.
    if (parte === 'termino' && !pedido.entrada.fim) throw new RecusaDoEsocial('Este afastamento não tem mais término.')
    return rascunhoDoAfastamento(ficha, pedido, parte, pedido.origem)
  },
})
