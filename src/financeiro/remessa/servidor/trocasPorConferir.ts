import type { Transacao } from '@nuvem/servidor/banco'
import { limitesDoPeriodo, paraISO } from '@/data/calendario/fuso'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { type Despesa, estaEmRemessa } from '@/data/lancamentos/despesa'
import type { DecisaoDeAprovacao } from '../../aprovar/historico/tipos'
import { fornecedorDaDespesa } from '../../fornecedores/fornecedorDaDespesa'
import type { Fornecedor } from '../../fornecedores/tipos'
import {
  type ChaveTrocada,
  chaveDeAntes,
  chaveTrocada,
  type DesdeQuando,
  type RegistroDaTroca,
} from '../chavesTrocadas'

type ContaAPagar = { despesa: Despesa & { criadoEm?: unknown }; fornecedor: Fornecedor }

async function desdeQuando(t: Transacao, raiz: string, contas: readonly ContaAPagar[]) {
  const dias = [...new Set(contas.flatMap(({ despesa }) => (despesa.aprovadoPor && despesa.aprovadoEm) || []))]
  const decisoes = dias.length
    ? await t.buscar<DecisaoDeAprovacao>(`${raiz}/aprovacoes_decisoes`, { filtros: [['dia', 'in', dias]] })
    : []
  const aprovadas = new Map(
    decisoes
      .filter(({ decisao }) => decisao === 'aprovado')
      .toSorted((a, b) => (a.em < b.em ? -1 : 1))
      .map(({ alvoId, em }) => [alvoId, em]),
  )
  // Quem aprova lê o valor e o fornecedor, e não a chave: a que mudou antes disso também ninguém conferiu.
  return ({ id, aprovadoPor, aprovadoEm, criadoEm }: ContaAPagar['despesa']): DesdeQuando[] => {
    const daAprovacao =
      aprovadoPor && aprovadoEm && (aprovadas.get(id) ?? limitesDoPeriodo({ de: aprovadoEm, ate: aprovadoEm }).de)
    const doLancamento = { instante: paraISO(criadoEm), aprovada: false }
    return daAprovacao ? [doLancamento, { instante: daAprovacao, aprovada: true }] : [doLancamento]
  }
}

/**
 * O último arquivo que pagou a cada fornecedor: a conta que chega depois de a chave mudar também se confere, até alguma ir ao banco
 * com a nova. O que se tirou do arquivo não conta: pode ter saído por isso mesmo.
 */
async function ultimosArquivos(t: Transacao, raiz: string, trocados: readonly (ContaAPagar & { ids: string[] })[]) {
  const ultimos = new Map<string, string>()
  if (!trocados.length) return ultimos
  const fornecedores = [...new Set(trocados.map(({ fornecedor }) => fornecedor))]
  const soComONome = trocados.flatMap(({ despesa }) => (!despesa.fornecedorId && despesa.fornecedorNome) || [])
  const contas = await Promise.all(
    // A conta fixa guarda o id do cadastro que se apagou.
    Object.entries({ fornecedorId: trocados.flatMap(({ ids }) => ids), fornecedorNome: soComONome }).map(
      ([campo, quais]) => t.buscar<Despesa>(`${raiz}/despesas`, { filtros: [[campo, 'in', [...new Set(quais)]]] }),
    ),
  )
  for (const conta of contas.flat()) {
    const id = estaEmRemessa(conta) && fornecedorDaDespesa(conta, fornecedores)?.id
    const geradaEm = conta.remessa?.geradaEm ?? ''
    if (id && geradaEm > (ultimos.get(id) ?? '')) ultimos.set(id, geradaEm)
  }
  return ultimos
}

const doServidor = ({ origem }: RegistroDaTroca) => origem === 'servidor'

/** Pela trilha, onde o servidor conta cada mudança de um fornecedor, diga a página o que disser. Uma por fornecedor. */
export async function trocasPorConferir(
  t: Transacao,
  orgId: string,
  contas: readonly ContaAPagar[],
): Promise<ChaveTrocada[]> {
  const raiz = `orgs/${orgId}`
  const momentosDe = await desdeQuando(t, raiz, contas)
  const aConferir = contas.map(({ despesa, fornecedor }) => ({
    despesa,
    fornecedor,
    ids: [fornecedor.id, despesa.fornecedorId || fornecedor.id],
  }))
  const registros = await t.buscar<RegistroDaTroca & { docId: string }>(`${raiz}/logs`, {
    filtros: [['docId', 'in', [...new Set(aConferir.flatMap(({ ids }) => ids))]]],
  })
  const trocas = registros
    .filter(registro => chaveDeAntes(registro) !== undefined)
    .toSorted((a, b) => (a.quando < b.quando ? -1 : 1))
  const comTroca = new Set(trocas.map(({ docId }) => docId))
  const trocados = aConferir.filter(({ ids }) => ids.some(id => comTroca.has(id)))
  const ultimos = await ultimosArquivos(t, raiz, trocados)
  const trocadas = trocados.flatMap(({ despesa, fornecedor, ids }) => {
    const dele = trocas.filter(({ docId }) => ids.includes(docId))
    const doUltimo = { instante: ultimos.get(fornecedor.id) ?? '', aprovada: false }
    // As trocas mais antigas contou-as a página. Uma entrada dela pode pedir que se confira, e nunca dispensar disso.
    const achadas = [dele.filter(doServidor), dele].flatMap(contados =>
      [...momentosDe(despesa), doUltimo].flatMap(momento => chaveTrocada(fornecedor, momento, contados) ?? []),
    )
    return achadas.slice(0, 1)
  })
  return [...mapaPorId(trocadas).values()]
}
