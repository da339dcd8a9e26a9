import { ErroDaNuvem } from '@nuvem/comum/erros'
import { type Contexto, funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { paraISO } from '@/data/calendario/fuso'
import type { RegistroDeAuditoria } from '@/data/trilha/mudanca'
import { conferirQuemAtende } from '@/plataforma/servidor/equipeNoCliente'
import { motivoDoErro } from '@/sessao/erros/frases'
import { operadoraDoServidor } from '../../operadora'
import type { RegistroLidoDoSuporte } from '../visitas'

interface FalhaDeLeitura {
  orgId: string
  motivo: string
}

const umInstante = z.iso.datetime({ offset: true })

const textoOuNulo = (valor: unknown): string | null => (typeof valor === 'string' ? valor : null)

const comoLido = (
  orgId: string,
  { id, ...dados }: Partial<RegistroDeAuditoria> & { id: string; criadoEm?: unknown },
): RegistroLidoDoSuporte => ({
  id,
  orgId,
  criadoEm: paraISO(dados.criadoEm) || null,
  quando: textoOuNulo(dados.quando) ?? '',
  quemUid: textoOuNulo(dados.quemUid) ?? '',
  quemNome: textoOuNulo(dados.quemNome),
  quemEmail: textoOuNulo(dados.quemEmail),
  acao: textoOuNulo(dados.acao),
  colecao: textoOuNulo(dados.colecao),
  setor: textoOuNulo(dados.setor),
  docId: textoOuNulo(dados.docId),
  alvo: textoOuNulo(dados.alvo),
  resumo: textoOuNulo(dados.resumo),
  mudancas: dados.mudancas ?? [],
})

async function lerAmbiente({ ator, banco }: Contexto, orgId: string, de: string, ate: string) {
  conferirQuemAtende(ator, orgId)
  const registros = await banco.buscar<RegistroDeAuditoria>(`orgs/${orgId}/logs`, {
    filtros: [
      ['modoSuporte', '==', true],
      ['quando', '>=', de],
      ['quando', '<=', ate],
    ],
  })
  return registros.map(registro => comoLido(orgId, registro))
}

const motivoDaFalha = (erro: unknown): string =>
  erro instanceof ErroDaNuvem && erro.code === 'permission-denied'
    ? 'permissão negada (confirme o código de 2 etapas)'
    : motivoDoErro(erro)

/** O que a equipe da plataforma fez dentro de cada cliente, do histórico dele; um que não se lê não para os outros. */
export default funcao({
  entrada: z.object({ ambientes: z.array(z.string().min(1).max(60)).max(5_000), de: umInstante, ate: umInstante }),
  quem: ({ isSuperAdmin }) => isSuperAdmin,
  async executar({ ambientes, de, ate }, contexto) {
    const falhas: FalhaDeLeitura[] = []
    const lidos = await Promise.all(
      ambientes.map(orgId =>
        lerAmbiente(contexto, orgId, de, ate).catch(erro => {
          contexto.registro.error({ erro }, `[acessos do suporte] não li o histórico de ${orgId}`)
          falhas.push({ orgId, motivo: motivoDaFalha(erro) })
          return []
        }),
      ),
    )
    return { registros: lidos.flat(), falhas, operadora: operadoraDoServidor(contexto.ajustes) }
  },
})
