/*
 * Turns loosely typed form data into checked requests for inviting a contador or changing an
 * access, and into messages for the form itself. The validators stop at the first problem and
 * return a verdict instead of throwing, while the error functions report on the fields side by
 * side; both lean on lerValidade, so they agree about dates. The present moment always comes in as
 * an argument. A stored vínculo can also be turned back into form values, and the registration
 * fields of an invited contador are checked here too.
 */
import { ehDiaIso, somarMeses } from '@/data/calendario/dias'
import { diaNoFuso, fimDoDiaNoFuso, paraMs } from '@/data/calendario/fuso'
import { emailValido } from '@/data/texto/email'
import type { PerfilDoContador } from '@/sessao/permissoes/ator'
import { ehPerfilDoContador, idsDasEmpresas } from './vinculo'

/**
 * Callers must test ok before reading the result; the compiler offers the data only on the true
 * branch.
 */
type Veredito<T> = ({ ok: true } & T) | { ok: false; erro: string }

const falha = (erro: string) => ({ ok: false, erro }) as const

const MESES_DO_PADRAO = 12

/**
 * Accepts "sem-validade", an omitted or "padrao" value, or a day as YYYY-MM-DD. A null validoAteMs
 * in a successful verdict means access without end, not a failure.
 */
export function lerValidade(validade: unknown, agora: number): Veredito<{ validoAteMs: number | null }> {
  if (validade === 'sem-validade') return { ok: true, validoAteMs: null }
  if (validade === undefined || validade === null || validade === 'padrao') {
    const hoje = diaNoFuso(agora)
    // The access runs to the end of the last day, not to the hour of the request: asked at 22:00
    // on 2028-02-29, it ends at 23:59:59 on 2029-02-28.
    const validoAteMs = hoje ? fimDoDiaNoFuso(somarMeses(hoje, MESES_DO_PADRAO)) : null
    return validoAteMs
      ? { ok: true, validoAteMs }
      : falha('Não consegui calcular a validade padrão agora. Escolha uma data.')
  }
  if (typeof validade !== 'string' || !/^\d{4}-\d{2}-\d{2}$/.test(validade))
    return falha('Validade ilegível: escolha o padrão (12 meses), uma data ou "sem validade".')
  // The pattern above checks only the shape, so 2028-02-30 gets this far and is refused here for
  // not being in the calendar.
  const validoAteMs = ehDiaIso(validade) ? fimDoDiaNoFuso(validade) : null
  if (validoAteMs === null) return falha(`A data "${validade}" não existe.`)
  // Today is still accepted, because its end lies ahead: at 22:00 the limit is 23:59:59 of the
  // same day.
  return validoAteMs > agora ? { ok: true, validoAteMs } : falha('A validade tem de ser uma data no futuro.')
}

const FALTA_EMPRESA = 'Escolha ao menos uma empresa que o contador atende.'
const SEM_EMPRESA = falha(FALTA_EMPRESA)

const SEM_EMAIL = 'Informe um e-mail válido.'
/**
 * Lowercase matters beyond looks: convidarContador searches earlier invitations by exact equality
 * on this text.
 */
const emailLimpo = (email: unknown): string => (typeof email === 'string' ? email.trim().toLowerCase() : '')

export interface PedidoDeConvite {
  email: string
  perfil: PerfilDoContador
  empresas: string[]
  validoAteMs: number | null
}

type Digitado<Campo extends string> = Partial<Record<Campo, unknown>>

export function validarConvite(
  digitado: Digitado<'email' | 'perfil' | 'empresas' | 'validade'>,
  agora: number,
): Veredito<{ pedido: PedidoDeConvite }> {
  // Cleaning comes first, so the checks below and the resulting pedido see the same address and
  // the same list.
  const [email, { perfil }, empresas] = [emailLimpo(digitado.email), digitado, idsDasEmpresas(digitado.empresas)]
  if (!emailValido(email)) return falha(SEM_EMAIL)
  if (!ehPerfilDoContador(perfil)) return falha('Escolha o perfil: contador responsável ou assistente.')
  if (!empresas.length) return SEM_EMPRESA
  const validade = lerValidade(digitado.validade, agora)
  return validade.ok ? { ok: true, pedido: { email, perfil, empresas, validoAteMs: validade.validoAteMs } } : validade
}

/** Os dos campos que convite e mudança de acesso têm em comum; a validade que se mantém não se confere. */
export function errosDoAcesso({ empresas, validade }: { empresas: string[]; validade: string }, agora: number) {
  // "manter" has to be caught before lerValidade, which would call it illegible.
  const lida = validade === 'manter' ? { ok: true as const } : lerValidade(validade, agora)
  return { empresas: !empresas.length && FALTA_EMPRESA, validade: !lida.ok && lida.erro }
}

/**
 * Each field carries false or its message, so a form can show several errors at once, unlike
 * validarConvite.
 */
export const errosDoConvite = (convite: ConviteInicial, agora: number) => ({
  email: !emailValido(emailLimpo(convite.email)) && SEM_EMAIL,
  ...errosDoAcesso(convite, agora),
})

export interface PedidoDeMudanca {
  uid: string
  empresas: string[]
  /**
   * Keeping the end and removing it are different requests: only manter false with a null
   * validoAteMs means without end.
   */
  validade: { manter: true } | { manter: false; validoAteMs: number | null }
}

/**
 * The id becomes a segment of a document path, so dots and slashes are excluded: "../outro" does
 * not match.
 */
export const ID_DO_VINCULO = /^[\w-]{1,128}$/

export function validarMudancaDeAcesso(
  digitado: Digitado<'uid' | 'perfil' | 'empresas' | 'validade'>,
  agora: number,
): Veredito<{ pedido: PedidoDeMudanca }> {
  const [{ uid }, empresas] = [digitado, idsDasEmpresas(digitado.empresas)]
  if (typeof uid !== 'string' || !ID_DO_VINCULO.test(uid)) return falha('Contador inválido.')
  // Any perfil present is refused, even the current one, since the request does not say what the
  // current one is.
  if (digitado.perfil !== undefined)
    return falha(
      'O perfil não muda por aqui: para trocar responsável e assistente, encerre o acesso e mande um convite novo (ele aceita o termo de novo).',
    )
  if (!empresas.length) return SEM_EMPRESA
  if (digitado.validade === 'manter') return { ok: true, pedido: { uid, empresas, validade: { manter: true } } }
  const validade = lerValidade(digitado.validade, agora)
  if (!validade.ok) return validade
  return { ok: true, pedido: { uid, empresas, validade: { manter: false, validoAteMs: validade.validoAteMs } } }
}

export interface ConviteInicial {
  email: string
  perfil: PerfilDoContador
  empresas: string[]
  /** "sem-validade", "padrao" ou o último dia. */
  validade: string
}

/**
 * Returns null when the stored data could not fill a valid invitation, so the caller must be ready
 * to start from an empty form.
 */
export function conviteDoVinculo(
  vinculo: Digitado<'email' | 'perfil' | 'empresas' | 'validoAte'>,
  agora: number,
): ConviteInicial | null {
  const [email, { perfil }, empresas] = [emailLimpo(vinculo.email), vinculo, idsDasEmpresas(vinculo.empresas)]
  if (!/^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(email) || !ehPerfilDoContador(perfil) || !empresas.length) return null
  // An end that cannot be read becomes 0, which is never ahead of the present, and so falls to
  // "padrao" on the next line.
  const fim = paraMs(vinculo.validoAte) ?? 0
  // Null is tested first because it means no end; reading it as 0 would shorten a permanent access
  // to twelve months. A future end is offered again as its day, a past one is replaced by the
  // default.
  const validade = vinculo.validoAte === null ? 'sem-validade' : fim > agora ? diaNoFuso(fim) : 'padrao'
  return { email, perfil, empresas, validade }
}

export interface CadastroDoContador {
  nome: string
  crc: string
  senha: string
  senha2: string
  aceite: boolean
}

const senhaServe = (senha: string) => senha.length >= 10 && /[A-Za-z]/.test(senha) && /\d/.test(senha)

/** Cada um completa "Falta …". */
export function faltasPorCampo(
  { nome, crc, senha, senha2, aceite }: CadastroDoContador,
  jaTemConta: boolean,
  pedeSenha = false,
) {
  // With an existing account no new password is being chosen, so its length and make-up are not
  // judged.
  const serve = jaTemConta || senhaServe(senha)
  // Order matters, as the joined message follows it. The repetition is compared only once the
  // first password is acceptable, so the two password complaints never appear together.
  return {
    nome: nome.trim().length < 3 && 'o seu nome completo',
    crc: !crc.trim() && 'o número do CRC',
    senha:
      (pedeSenha && !senha && 'a senha da sua conta') ||
      (!serve && 'uma senha com 10 ou mais caracteres, com letras e números'),
    senha2: serve && !jaTemConta && senha !== senha2 && 'repetir a mesma senha (as duas não são iguais)',
    aceite: !aceite && 'marcar que leu e aceita o termo',
  }
}

export const faltasDoCadastroDoContador = (...cadastro: Parameters<typeof faltasPorCampo>): string[] =>
  Object.values(faltasPorCampo(...cadastro)).filter(falta => falta !== false)
