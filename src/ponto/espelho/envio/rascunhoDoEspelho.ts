/*
 * Builds the signature envelope that sends one employee's monthly espelho de ponto out to be
 * answered. The employee's record becomes a signer through the shared signature helpers, and an
 * optional company signer is added before or after them. Control goes through two gates: obstacles
 * tied to the person end the work early, then the finished draft passes the general validation.
 * The caller gets either a draft or a list of problems, so it must check which key came back.
 */
import { camposDasMarcas, marcasParaCampos } from '@/assinaturas/campos/marcas'
import { LEMBRETE_PADRAO, PRAZO_EM_DIAS } from '@/assinaturas/envelope/constantes'
import { emailNormalizado } from '@/assinaturas/envelope/contatos'
import {
  type AssinanteDaEmpresa,
  avisosDaEmpresaNoEnvio,
  novoIdLocal,
  signatarioDoPedido,
} from '@/assinaturas/envelope/pedido'
import { pessoaDoFuncionario } from '@/assinaturas/enviar/pessoaDoEnvio'
import { validarRascunho } from '@/assinaturas/enviar/validarRascunho'
import type { CapacidadesDeEnvio, LembreteAutomatico, PedidoDeEnvelope, SignatarioDoPedido } from '@/assinaturas/tipos'
import type { Funcionario } from '@/cadastro/tipos'
import { type Mes, montarDia } from '@/data/calendario/dias'
import { mesBr } from '@/data/calendario/textos'
import type { LugarDeAssinatura } from '@/data/pdf/paginas'

/**
 * Default term in days when the company signs first; an explicit prazoDias wins over it.
 */
export const PRAZO_COM_A_EMPRESA_PRIMEIRO = 15

/**
 * Cuts the first day of the month down to its year and month: 2026 and 10 give the key 2026-10,
 * the folder Espelhos/2026-10 and the label 10/2026.
 */
export function competenciaDoEspelho(ano: number, mes: number): { chave: Mes; pasta: string; rotulo: string } {
  const chave = montarDia(ano, mes, 1).slice(0, 7)
  return { chave, pasta: `Espelhos/${chave}`, rotulo: mesBr(chave) }
}

/** O que vale para todos os espelhos de um envio. */
export interface OpcoesDoEnvio {
  capacidades?: CapacidadesDeEnvio | null
  empresa?: AssinanteDaEmpresa | null
  prazoDias?: number
  lembrete?: LembreteAutomatico
}

export interface PedidoDoRascunho extends OpcoesDoEnvio {
  ficha: Funcionario
  /** O do mês, que se guarda com o documento. */
  retrato?: string
  ano: number
  mes: number
  caminho: string
  arquivoId: string
  idDaEmpresa: string
  /** Só se conhecem depois de o PDF estar pronto. */
  lugares?: readonly LugarDeAssinatura[]
  novoIdDeCampo?: () => string
}

/**
 * Email is the one channel here, and a blank cargo becomes null. The ordem of 1 or 2 must mirror
 * the one given to the employee below, or both signers would share a turn.
 */
const signatarioDaEmpresa = (
  { nome, email, ordem, usuarioId, setorId, cargo }: AssinanteDaEmpresa,
  id: string,
): SignatarioDoPedido => ({
  id,
  usuarioId,
  setorId,
  cpf: null,
  celular: null,
  funcionarioId: null,
  rubricarTodas: false,
  nome: nome.trim(),
  email: emailNormalizado(email),
  cargo: cargo.trim() || null,
  papel: 'aprovar',
  ordem: ordem === 'empresa-primeiro' ? 1 : 2,
  canais: ['email'],
  fatores: [],
  canalDoLink: 'painel',
})

/**
 * An empty list means the envelope may go ahead. Dismissal is tested first because a dismissed
 * person's record may still hold usable channels, and the company warnings apply just when a
 * company signer was chosen.
 */
function impedimentos(
  { ficha, empresa }: PedidoDoRascunho,
  { canais, canalDoLink }: SignatarioDoPedido,
  desligado: boolean,
): string[] {
  if (desligado)
    return ['Desligado: o celular e o e-mail da ficha podem não ser mais dele. Entregue o espelho em mãos.']
  if (!canais.length) return ['Sem e-mail nem celular na ficha (ou o canal não está disponível neste ambiente).']
  if (!empresa) return []
  return avisosDaEmpresaNoEnvio({
    empresa,
    ficha,
    canalDoLink,
    oProprio: 'o próprio espelho',
    saida: 'envie o dele com outro responsável',
  })
}

export function rascunhoDoEspelho(pedido: PedidoDoRascunho): { rascunho: PedidoDeEnvelope } | { problemas: string[] } {
  const { ficha, retrato, empresa, capacidades, lugares = [], novoIdDeCampo = () => novoIdLocal('c') } = pedido
  const { chave, pasta, rotulo } = competenciaDoEspelho(pedido.ano, pedido.mes)
  const pessoa = pessoaDoFuncionario(ficha, capacidades)
  // O espelho responde-se só com o código.
  const colaborador = signatarioDoPedido({ ...pessoa, fatores: [] }, { modo: 'espelho' })
  const daPessoa = impedimentos(pedido, colaborador, pessoa.desligado)
  if (daPessoa.length) return { problemas: daPessoa }

  // One flag settles both turns: the employee takes 2 when the company opens, otherwise 1.
  const empresaPrimeiro = empresa?.ordem === 'empresa-primeiro'
  const pessoas = [
    { ...colaborador, ordem: empresaPrimeiro ? 2 : 1 },
    ...(empresa ? [signatarioDaEmpresa(empresa, pedido.idDaEmpresa)] : []),
  ]
  // A lone signer makes the envelope parallel, two make it sequential. The fallbacks use ??, so a
  // term of 0 is kept and reaches validation instead of being replaced by the default. The signers
  // are sorted on a copy, leaving pessoas in its own order for the fields.
  const rascunho: PedidoDeEnvelope = {
    titulo: `Espelho de ponto ${rotulo} — ${colaborador.nome}`,
    pasta,
    modo: 'espelho',
    ordem: empresa ? 'sequencial' : 'paralela',
    mensagem: `Confira o seu espelho de ponto de ${rotulo} e responda: concordo, concordo com ressalvas ou não concordo.`,
    prazoDias: pedido.prazoDias ?? (empresaPrimeiro ? PRAZO_COM_A_EMPRESA_PRIMEIRO : PRAZO_EM_DIAS.padrao),
    lembreteACadaDias: 0,
    lembrete: pedido.lembrete ?? { ...LEMBRETE_PADRAO },
    documentos: [{ rascunhoCaminho: pedido.caminho, nome: `espelho-${chave}.pdf` }],
    campos: marcasParaCampos(camposDasMarcas(lugares), pedido.arquivoId, pessoas, [], novoIdDeCampo).campos,
    signatarios: [...pessoas].sort((a, b) => a.ordem - b.ordem),
    origem: { tipo: 'espelho-ponto', competencia: chave, funcionarioId: ficha.id, ...(retrato && { retrato }) },
  }
  const problemas = validarRascunho(rascunho, capacidades)
  return problemas.length ? { problemas } : { rascunho }
}
