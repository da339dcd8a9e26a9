import type { RegraDaColecao } from '@nuvem/comum/acesso'
import { type DadosCrus, ehMapa, ehMarcaCrua } from '@nuvem/comum/valores'
import type { Ator } from './ator'
import type { ColecaoConhecida } from './dados'

/** O que o servidor põe no lugar do que a página pediu. */
type Assinatura = (quem: Ator, pedido: unknown) => unknown

const nome: Assinatura = quem => quem.nome
const uid: Assinatura = quem => quem.uid
const email: Assinatura = quem => quem.perfil?.email || quem.email || ''
const hora: Assinatura = () => new Date().toISOString()
/** `{ uid, nome }`, com o que mais o registro disser do ato: a hora, o motivo. */
const autor: Assinatura = (quem, pedido) => ({ ...(ehMapa(pedido) && pedido), uid: quem.uid, nome: quem.nome })

/** Em que campo cada coleção diz quem fez o quê. Quem grava um deles grava o próprio nome, diga a página o que disser. */
const AUTORIA: Partial<Record<ColecaoConhecida, Readonly<Record<string, Assinatura>>>> = {
  turnos: { publicadoPor: nome, presencaManualPor: quem => `${quem.nome} · ${quem.uid}` },
  escalas_trocas: { pedidaPor: autor, decididaPor: autor, liberadaPor: autor, desfeitaPor: autor },
  escalas_remanejos: { lancadoPor: autor, encerradoPor: autor },
  escalas_lotes: { porNome: nome, desfeitoPor: nome },
  liberacoes_emergencia: { porNome: nome },
  extras: { enviadoPor: autor },
  extras_tabela: { por: nome },
  ocorrencias: { registradoPor: nome },
  funcionarios_documentos: { enviadoPor: nome },
  folha_pedidos: { preparadoPor: nome, lancadoPor: nome },
  contracheques: { publicadoPor: nome },
  documentos_publicados: { publicadoPor: nome },
  frota_manutencoes: { criadoPorUid: uid, criadoPorNome: nome, concluidaPorUid: uid, concluidaPorNome: nome },
  frota_multas: { criadoPorUid: uid, criadoPorNome: nome, indicadaPorNome: nome },
  frota_condutores: { atualizadoPorUid: uid, atualizadoPorNome: nome },
  mutuos_contratos: { atualizadoPor: nome },
  extratos_importados: { importadoPor: nome, importadoPorUid: uid, importadoPorEmail: email },
  contratos_encerramentos: { porNome: nome },
  faturas_cobranca: { por: nome },
  assinaturas_modelos: { criadoPorNome: nome },
  modelos_documentos: { atualizadoPor: nome },
  modelos_documentos_versoes: { porNome: nome },
  layouts_documentos: { atualizadoPor: nome },
  layouts_documentos_historico: { porUid: uid, porNome: nome, porEmail: email },
  textos_documentos: { atualizadoPorUid: uid, atualizadoPorNome: nome },
  textos_documentos_historico: { porUid: uid, porNome: nome },
  propostas_textos: { atualizadoPor: nome },
  propostas_textos_historico: { porNome: nome, porEmail: email },
  propostas_apresentacoes: { atualizadoPor: nome, porUid: uid },
  prestadores_historico: { por: nome, em: hora },
}

/** O campo que se limpa não tem autor. */
function valorPedido(pedido: unknown): unknown {
  if (!ehMarcaCrua(pedido)) return pedido || null
  return 'v' in pedido ? pedido.v || null : null
}

/** Só se assina o que a gravação traz: quem muda outro campo não passa por quem fez o registro. */
function assinar(campos: Readonly<Record<string, Assinatura>>, quem: Ator, pedidos: DadosCrus): DadosCrus {
  const trazidos = new Set(Object.keys(pedidos).map(campo => campo.split('.')[0]!))
  return Object.fromEntries(
    Object.entries(campos).flatMap(([campo, assinatura]) => {
      const valor = Object.hasOwn(pedidos, campo) ? valorPedido(pedidos[campo]) : {}
      return trazidos.has(campo) && valor !== null ? [[campo, assinatura(quem, valor)]] : []
    }),
  )
}

export function comAutoria(colecao: string, regra: RegraDaColecao<Ator>): RegraDaColecao<Ator> {
  const campos = AUTORIA[colecao as ColecaoConhecida]
  if (!campos) return regra
  return {
    ...regra,
    assina: (quem, pedidos) => ({ ...regra.assina?.(quem, pedidos), ...assinar(campos, quem, pedidos) }),
  }
}
