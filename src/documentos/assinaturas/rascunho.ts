/*
 * Prepares and checks what goes into a signature request before it is sent. An employee record
 * becomes a signatory through pessoaDoFuncionario, which keeps just the channels that have both a
 * contact and an offer from the environment. Marks found in a PDF become signature fields tied to
 * signatories by list position. empresaNoEnvio and validarRascunho report problems as lists of
 * sentences, where an empty list means nothing was found.
 */
import { novoId } from '@nuvem/comum/caminhos'
import { estaAtivaEm } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import type { LugarDeAssinatura } from '@/data/pdf/paginas'
import { soDigitos } from '@/data/texto/basico'
import { emailValido } from '@/data/texto/email'
import type {
  CampoPosicionado,
  CanalDoCodigo,
  CanalDoLink,
  DisponibilidadeDosCanais,
  LembreteAutomatico,
  PedidoDeEnvio,
  Signatario,
} from './tipos'

/**
 * Both ends are accepted: validarRascunho lets 1 and 180 through and refuses 0, 181 and 2.5.
 */
export const PRAZO_EM_DIAS = { minimo: 1, maximo: 180, padrao: 15 }
export const LEMBRETE_PADRAO: Readonly<LembreteAutomatico> = { vezesPorDia: 1, porDias: 3 }
export const HORAS_DO_LEMBRETE = { de: 8, ate: 20 }
export const MAXIMO_DO_CARGO = 60
export const CANAIS_DO_CODIGO: readonly CanalDoCodigo[] = ['email', 'whatsapp', 'sms']

export const idComPrefixo = (prefixo: string): string => prefixo + novoId(12)

export const caminhoDoRascunho = (orgId: string, uid: string, arquivoId: string): string =>
  `orgs/${orgId}/assinaturas/rascunhos/${uid}/${arquivoId}.pdf`

/**
 * Blank text ends as null, not '', because the trimmed empty string is falsy; callers can test for
 * null alone.
 */
export const emailNormalizado = (email: string | null | undefined): string | null => email?.trim().toLowerCase() || null

/**
 * Keeps two digits, a 9 and eight more, without a leading 55. Thirteen digits starting with 55
 * lose it, while eleven digits starting with 559 keep it, since the optional group gives way when
 * too few digits are left. A number without that 9 gives null.
 */
const celularNormalizado = (texto: unknown): string | null =>
  /^(?:55)?(\d{2}9\d{8})$/.exec(soDigitos(texto))?.[1] ?? null

type Disponibilidade = DisponibilidadeDosCanais | null | undefined

/** De um ambiente que não disse o que oferece, só não se espera SMS. */
const oferece = (
  lista: DisponibilidadeDosCanais['canais' | 'links'] | undefined,
  canal: CanalDoCodigo | CanalDoLink,
) => (lista ? lista.some(item => item.canal === canal && item.disponivel) : canal !== 'sms')

/** Com os canais para os quais a ficha tem contato, entre os que o ambiente oferece. */
export function pessoaDoFuncionario(
  ficha: Funcionario,
  disponibilidade: Disponibilidade,
): Signatario & { desligado: boolean } {
  const email = emailValido(ficha.email ?? '') ? emailNormalizado(ficha.email) : null
  const celular = celularNormalizado(ficha.celular)
  // WhatsApp and SMS both rest on the same mobile number.
  const temContato = (canal: CanalDoCodigo) => (canal === 'email' ? email : celular) !== null
  return {
    id: idComPrefixo('p'),
    nome: ficha.nome?.trim() ?? '',
    cpf: soDigitos(ficha.cpf) || null,
    email,
    celular,
    papel: 'assinar',
    ordem: 1,
    fatores: [],
    rubricarTodas: false,
    canais: CANAIS_DO_CODIGO.filter(canal => temContato(canal) && oferece(disponibilidade?.canais, canal)),
    canalDoLink:
      (['email', 'whatsapp'] as const).find(canal => temContato(canal) && oferece(disponibilidade?.links, canal)) ??
      'link',
    funcionarioId: ficha.id,
    desligado: !estaAtivaEm(ficha),
  }
}

/** Quem assina pela empresa num envio. */
export interface AssinanteDaEmpresa {
  nome: string
  email: string
  cargo: string
  setorId: string
  setorNome: string
  usuarioId: string
  ordem: 'empresa-primeiro' | 'colaborador-primeiro'
  funcionarioId?: string
}

interface EmpresaEPessoa {
  empresa: AssinanteDaEmpresa
  ficha: Pick<Funcionario, 'id' | 'email'>
  oProprio: string
  saida: string
  canalDoLink: CanalDoLink
}

export function empresaNoEnvio({ empresa, ficha, oProprio, saida, canalDoLink }: EmpresaEPessoa): string[] {
  const email = emailNormalizado(empresa.email)
  // The e-mail test needs a non-null value first, or two records without e-mail would count as the
  // same person.
  if (empresa.funcionarioId === ficha.id || (email && email === emailNormalizado(ficha.email)))
    return [`${empresa.nome.trim()} é quem assina pela empresa e não assina ${oProprio} — ${saida}.`]
  if (empresa.ordem === 'empresa-primeiro' && canalDoLink === 'link')
    return [
      'Sem e-mail nem WhatsApp para o link: com a empresa assinando primeiro, ninguém estaria aqui para copiar o link. Corrija o contato da ficha ou envie com o colaborador primeiro.',
    ]
  return []
}

/** A marca "assinatura_N" é da N-ésima pessoa da lista, seja qual for a ordem em que elas assinam. */
export const camposDasMarcas = (
  lugares: readonly LugarDeAssinatura[],
  documentoId: string,
  pessoas: readonly Signatario[],
  novoIdDeCampo: () => string,
): CampoPosicionado[] =>
  lugares.flatMap(({ marca, ...onde }): CampoPosicionado[] => {
    // assinatura_2 gives index 1. A mark with another name turns into NaN and assinatura_0 into
    // -1, so neither finds a person and no field is made.
    const pessoa = pessoas[Number(/^assinatura_(\d+)$/.exec(marca)?.[1]) - 1]
    if (!pessoa) return []
    return [
      {
        id: novoIdDeCampo(),
        signatarioId: pessoa.id,
        documentoId,
        tipo: 'assinatura',
        ...onde,
        rotulo: null,
        obrigatorio: true,
      },
    ]
  })

/** O que impede o envio, em frases inteiras. */
export function validarRascunho({ prazoDias, signatarios }: PedidoDeEnvio, disponibilidade: Disponibilidade): string[] {
  const { minimo, maximo } = PRAZO_EM_DIAS
  // Each person yields at most one sentence, the first that applies. Choosing 'email' requires a
  // valid address even if another chosen channel is available; an empty canais list falls through
  // to the last message.
  const dasPessoas = signatarios.flatMap(({ nome, canais, email }) => {
    if (!nome) return ['Há uma pessoa sem nome.']
    if (canais.includes('email') && !emailValido(email ?? '')) return [`${nome}: sem e-mail válido.`]
    return canais.some(canal => oferece(disponibilidade?.canais, canal))
      ? []
      : [`${nome}: nenhum canal disponível para o código.`]
  })
  const prazoServe = Number.isInteger(prazoDias) && prazoDias >= minimo && prazoDias <= maximo
  return prazoServe ? dasPessoas : [`O prazo vai de ${minimo} a ${maximo} dias.`, ...dasPessoas]
}
