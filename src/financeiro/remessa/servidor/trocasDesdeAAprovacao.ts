import type { Transacao } from '@nuvem/servidor/banco'
import { limitesDoPeriodo, paraISO } from '@/data/calendario/fuso'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import type { DecisaoDeAprovacao } from '../../aprovar/historico/tipos'
import type { Despesa } from '../../despesa'
import type { Fornecedor } from '../../fornecedores/tipos'
import { type ChaveTrocada, chaveTrocada, type DesdeQuando, type RegistroDaTroca } from '../chavesTrocadas'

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

const doServidor = ({ origem }: RegistroDaTroca) => origem === 'servidor'

/** Pela trilha, onde o servidor conta cada mudança de um fornecedor, diga a página o que disser. Uma por fornecedor. */
export async function trocasDesdeAAprovacao(
  t: Transacao,
  orgId: string,
  contas: readonly ContaAPagar[],
): Promise<ChaveTrocada[]> {
  const raiz = `orgs/${orgId}`
  const momentosDe = await desdeQuando(t, raiz, contas)
  const aConferir = contas.map(({ despesa, fornecedor }) => ({
    fornecedor,
    momentos: momentosDe(despesa),
    ids: [fornecedor.id, despesa.fornecedorId || fornecedor.id],
  }))
  const oPrimeiro = aConferir.flatMap(({ momentos }) => momentos.map(({ instante }) => instante)).sort()[0] ?? ''
  const registros = await t.buscar<RegistroDaTroca & { docId: string }>(`${raiz}/logs`, {
    filtros: [
      ['docId', 'in', [...new Set(aConferir.flatMap(({ ids }) => ids))]],
      ['quando', '>', oPrimeiro],
    ],
  })
  const emOrdem = registros.toSorted((a, b) => (a.quando < b.quando ? -1 : 1))
  const trocadas = aConferir.flatMap(({ fornecedor, momentos, ids }) => {
    const dele = emOrdem.filter(({ docId }) => ids.includes(docId))
    // As trocas mais antigas contou-as a página. Uma entrada dela pode pedir que se confira, e nunca dispensar disso.
    const achadas = [dele.filter(doServidor), dele].flatMap(contados =>
      momentos.flatMap(momento => chaveTrocada(fornecedor, momento, contados) ?? []),
    )
    return achadas.slice(0, 1)
  })
  return [...mapaPorId(trocadas).values()]
}
