import { RecusaDoEsocial } from '@/cadastro/esocial/pendencia'
import { aindaSeDescarta, estaDePe } from '@/cadastro/esocial/situacoes'
import type { Empresa } from '@/cadastro/tipos'
import { tentarSozinho } from '../../admissao/servidor/porContaPropria'
import { COLECOES_DO_ESOCIAL } from '../../eventos/colecoes'
import type { MesaDoEsocial } from '../../eventos/servidor/mesa'
import { chaveDaCorrente, guardarRascunho, retirarEvento } from '../../eventos/servidor/rascunhos'
import { type Rascunho, tipoDoCodigo } from '../../eventos/servidor/tipoDeEvento'
import type { EventoPorGerar } from '../../porGerar'
import type { EventoEsocial, ReferenciaDoEvento } from '../../tipos'
import { inicioDaValidade, TABELAS_DA_EMPRESA } from '../dadosDaEmpresa'
import { viradasDaEmpresa } from '../trechosDaEmpresa'

const MUDOU = 'O cadastro da empresa mudou.'

const seNaoForRecusa = (erro: unknown): null => {
  if (erro instanceof RecusaDoEsocial) return null
  throw erro
}

interface Tabela {
  codigo: string
  referencia: ReferenciaDoEvento
  versoes: EventoEsocial[]
}

/** As linhas que o governo deve ter: a de antes de uma mudança com data continua valendo até a véspera. */
async function linhasDaTabela(mesa: MesaDoEsocial, empresa: Empresa, { codigo, referencia, versoes }: Tabela) {
  const ambiente = await mesa.ambienteLigado(empresa.id)
  const { preparar } = await tipoDoCodigo(codigo)
  const linhas = new Map<string, Rascunho>()
  const informadas = versoes.map(({ entrada }) => String(entrada?.iniValid ?? ''))
  for (const desde of [inicioDaValidade(empresa) ?? '', ...viradasDaEmpresa(empresa), ...informadas]) {
    const rascunho = await preparar!({ empresa, ambiente, referencia, desde }, mesa)
    linhas.set(chaveDaCorrente(codigo, ambiente, empresa.id, rascunho.fato), rascunho)
  }
  return linhas
}

async function refazerTabela(mesa: MesaDoEsocial, empresa: Empresa, tabela: Tabela): Promise<void> {
  const { codigo, versoes } = tabela
  const linhas = await linhasDaTabela(mesa, empresa, tabela).catch(seNaoForRecusa)
  const feitos = new Map<string | undefined, EventoEsocial<object> | null>()
  for (const [chave, rascunho] of linhas ?? []) {
    const guardado = await tentarSozinho(mesa, guardarRascunho(mesa, codigo, empresa.id, rascunho))
    feitos.set(chave, guardado instanceof RecusaDoEsocial ? null : guardado.evento)
  }
  const completos = [...feitos.values()].filter(evento => evento !== null)
  for (const antigo of versoes) {
    const feito = feitos.get(antigo.chave)
    if (feito) continue
    // Com outro início de validade, o que ainda não saiu com o antigo não sai mais.
    if (feito === undefined && completos.length) {
      if (!aindaSeDescarta(antigo)) continue
      const fim = antigo.situacao === 'rejeitado' ? 'descartado' : 'cancelado'
      await retirarEvento(mesa, antigo, fim, MUDOU, completos.find(estaDePe)?.id)
    }
    // O cadastro ficou incompleto. Quem esperava pelo rascunho continua esperando: sem a tabela, seria recusado.
    else if (antigo.situacao === 'rascunho') mesa.mudarEvento(antigo.id, { situacao: 'cancelado', motivo: MUDOU })
  }
}

/** Mantém em dia as tabelas que alguém já gerou; a primeira vez é sempre pedida por uma pessoa. */
export async function acompanharEmpresa(mesa: MesaDoEsocial, empresaId: string): Promise<void> {
  const ambiente = await mesa.ambiente(empresaId)
  if (ambiente === 'desligado') return
  const tabelas = new Map<string, Tabela>()
  const daTabela = (codigo: string, referencia: ReferenciaDoEvento = {}): Tabela => {
    const linha = `${codigo} ${referencia.codLotacao ?? ''}`
    const tabela = tabelas.get(linha) ?? { codigo, referencia, versoes: [] }
    tabelas.set(linha, tabela)
    return tabela
  }
  for (const codigo of TABELAS_DA_EMPRESA)
    for (const evento of await mesa.eventos(['empresaId', '==', empresaId], ['codigo', '==', codigo])) {
      if (evento.ambiente === ambiente && estaDePe(evento)) daTabela(codigo, evento.referencia).versoes.push(evento)
    }
  // A que perdeu o rascunho por falta de dados também já foi pedida.
  for (const um of await mesa.buscar<EventoPorGerar>(
    COLECOES_DO_ESOCIAL.porGerar,
    ['empresaId', '==', empresaId],
    ['codigo', 'in', [...TABELAS_DA_EMPRESA]],
  ))
    if (um.ambiente === ambiente) daTabela(um.codigo, um.referencia)
  const empresa = await mesa.empresa(empresaId)
  for (const tabela of tabelas.values()) await refazerTabela(mesa, empresa, tabela)
}
