import type { Transacao } from '@nuvem/servidor/banco'
import { quantidadeComNome } from '@/data/calendario/textos'
import { emLista } from '@/data/texto/basico'

interface EspecieDeRegistro {
  /** Como se contam a quem vai apagar a noite. */
  nomes?: readonly [um: string, varios: string]
  /** Conta o que aconteceu: só um administrador o apaga. */
  historia?: true
}

/** O que se guarda por uma noite, além das presenças. Sem ela ninguém o alcançaria, e são rostos, nomes e assinaturas. */
export const DA_NOITE: Readonly<Record<string, EspecieDeRegistro>> = {
  eventos_fotos: { nomes: ['foto da porta', 'fotos da porta'], historia: true },
  eventos_ocorrencias: { nomes: ['ocorrência', 'ocorrências'], historia: true },
  eventos_trocas: { nomes: ['troca na porta', 'trocas na porta'], historia: true },
  eventos_fechamentos: { nomes: ['relatório', 'relatórios'], historia: true },
  eventos_fechamento_fotos: { nomes: ['foto do relatório', 'fotos do relatório'] },
  eventos_fechamento_versoes: {},
  eventos_tentativas: {},
  eventos_assinaturas: { nomes: ['assinatura do termo', 'assinaturas do termo'], historia: true },
  terceiros_credenciais: { nomes: ['credencial de fornecedor', 'credenciais de fornecedores'] },
  terceiros_acessos: { nomes: ['passagem de fornecedor', 'passagens de fornecedores'], historia: true },
}

/** Os ids, por coleção; só as que têm algum. */
export type RegistrosDaNoite = ReadonlyMap<string, readonly string[]>

export async function lerRegistrosDaNoite(t: Transacao, ambiente: string, eventoId: string): Promise<RegistrosDaNoite> {
  const registros = new Map<string, string[]>()
  for (const colecao of Object.keys(DA_NOITE)) {
    const guardados = await t.buscar(`orgs/${ambiente}/${colecao}`, { filtros: [['eventoId', '==', eventoId]] })
    if (guardados.length)
      registros.set(
        colecao,
        guardados.map(({ id }) => id),
      )
  }
  return registros
}

export const temHistoria = (registros: RegistrosDaNoite): boolean =>
  [...registros.keys()].some(colecao => DA_NOITE[colecao]!.historia)

/** "3 fotos da porta e 1 ocorrência"; vazio quando não há o que dizer. */
export const resumoDosRegistros = (registros: RegistrosDaNoite): string =>
  emLista(
    [...registros].flatMap(([colecao, { length }]) => {
      const { nomes } = DA_NOITE[colecao]!
      return nomes ? quantidadeComNome(length, ...nomes) : []
    }),
  )

export function apagarRegistrosDaNoite(t: Transacao, ambiente: string, registros: RegistrosDaNoite): void {
  for (const [colecao, ids] of registros) for (const id of ids) t.apagar(`orgs/${ambiente}/${colecao}/${id}`)
  // O segredo do QR tem o id da credencial.
  for (const id of registros.get('terceiros_credenciais') ?? []) t.apagar(`orgs/${ambiente}/terceiros_segredos/${id}`)
}
