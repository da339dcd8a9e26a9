/*
 * Changes how an organisation sends its messages, for whoever administers the whole company. A
 * request takes one of two forms, told apart by acao: what goes out by one number, or when and
 * about what the expiring-document notice is given. Both end in mudar, which reads, merges and
 * notes the trail in one transaction.
 */
import { recusarSe } from '@nuvem/comum/erros'
import { type Contexto, funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { anotarAcaoNaTrilha } from '@/data/servidor/trilha'
import { administraAEmpresaToda } from '@/sessao/permissoes/alcance'
import {
  type CanaisGuardados,
  DOCUMENTO_DOS_CANAIS,
  documentosVigiados,
  finalidades,
  lerDocVencendo,
  normalizarAntecedencia,
} from '../canais'

/** O que não vem fica como está. */
const configurar = z.object({
  acao: z.literal('configurar'),
  antecedenciaDias: z.array(z.number().int()).max(50).transform(normalizarAntecedencia).optional(),
  documentos: z.array(z.enum(documentosVigiados)).optional(),
  /** Só ao ligar ou desligar. */
  ativo: z.boolean().optional(),
})

/**
 * Unlike configurar, this form needs both ativo and finalidades every time; an empty list of
 * finalidades is accepted.
 */
const ajustarNumero = z.object({
  acao: z.literal('numero'),
  numero: z.enum(['oficial', 'qr']),
  ativo: z.boolean(),
  finalidades: z.array(z.enum(finalidades)),
})

const mudar = (
  { banco, ator }: Contexto,
  resumo: string,
  mudanca: (atual: CanaisGuardados | null) => CanaisGuardados,
) =>
  banco.transacao(async t => {
    const caminho = `orgs/${ator.orgId}/config/${DOCUMENTO_DOS_CANAIS}` as const
    // The change is worked out from what this transaction read, which is null before the first
    // write.
    const mudados = mudanca(await t.ler(caminho))
    t.mesclar(caminho, mudados)
    anotarAcaoNaTrilha(t, ator, { colecao: 'config', docId: DOCUMENTO_DOS_CANAIS, alvo: 'Canais de envio', resumo })
    return mudados
  })

/** Por onde saem as mensagens do sistema, e o aviso de documento vencendo. */
export default funcao({
  entrada: z.discriminatedUnion('acao', [configurar, ajustarNumero]),
  quem: administraAEmpresaToda,
  async executar(pedido, contexto) {
    if (pedido.acao === 'numero') {
      const { numero, ativo, finalidades } = pedido
      await mudar(
        contexto,
        `Ajustou o que sai pelo número ${numero === 'oficial' ? 'oficial' : 'do escritório'}.`,
        () => ({
          numeros: { [numero]: { ativo, finalidades } },
        }),
      )
      return {}
    }
    // Without acao, which would otherwise be stored inside docVencendo.
    const { acao: _, ...ajuste } = pedido
    // An absent list passes, since undefined === 0 is false; only a list left empty after
    // normalizarAntecedencia is refused.
    recusarSe(ajuste.antecedenciaDias?.length === 0 && 'Diga com quantos dias de antecedência se avisa.')
    recusarSe(ajuste.documentos?.length === 0 && 'Escolha ao menos um documento.')
    const guardado = await mudar(contexto, 'Ajustou o aviso de documento vencendo.', atual => ({
      docVencendo: { ...lerDocVencendo(atual), ...ajuste },
    }))
    return { docVencendo: lerDocVencendo(guardado) }
  },
})
