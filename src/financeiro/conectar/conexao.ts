/*
 * Turns a stored bank connection into phrases for the screen and matches the bank's accounts with
 * those of the system. Nothing here reads or writes the database: the connection, the accounts and
 * today's date come in as arguments. contaProposta looks for an existing account by its number,
 * while novaContaDoBanco builds the record for a new one.
 */
import { type Dia, diasEntre } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import { dataHoraBr, diaBr } from '@/data/calendario/textos'
import { soDigitos } from '@/data/texto/basico'
import type { ContaFinanceira } from '../contas/tipos'
import type { ConexaoBancaria, ContaNoBanco } from './tipos'

/** O banco ainda mexe no que lançou há pouco: cada busca e cada conferência relê estes dias antes da anterior. */
export const DIAS_RELIDOS = 30
const DIAS_SEM_NOVIDADE = 3
const DIAS_DE_AVISO_DO_VENCIMENTO = 30

interface TextoDaConexao {
  texto: string
  tom: 'bom' | 'atencao' | 'ruim'
}

const TEXTOS: Readonly<Record<string, TextoDaConexao>> = {
  ativa: { tom: 'bom', texto: 'Sincronizando sozinha — o extrato chega todo dia.' },
  conectando: { tom: 'atencao', texto: 'Conversando com o banco pela primeira vez…' },
  'aguardando-usuario': {
    tom: 'atencao',
    texto: 'O banco pediu uma confirmação — reconecte para o extrato voltar a chegar.',
  },
  expirada: {
    tom: 'atencao',
    texto: 'A autorização venceu (o Open Finance exige renovar de tempos em tempos) — reconecte.',
  },
}

/**
 * The status 'erro' has no entry in TEXTOS, so it falls to the bank's detail, then to the last
 * error, then to a fixed phrase. The || lets a blank text give way to the next one.
 */
export const textoDaConexao = ({ status, statusDetalhe, ultimoErro }: ConexaoBancaria): TextoDaConexao =>
  TEXTOS[status] ?? {
    tom: 'ruim',
    texto: statusDetalhe?.trim() || ultimoErro?.mensagem.trim() || 'A última conversa com o banco falhou — reconecte.',
  }

export function saudeDaConexao(conexao: ConexaoBancaria, hoje: Dia) {
  const { ultimaSincronizacaoEm: ultima, consentimentoExpiraEm: expira, contas } = conexao
  // With no day count the fallback is 0, so a connection that never synchronised gets no stale
  // notice. 3 days idle stays silent, 4 gives "4 dias sem novidade".
  const parada = diasEntre(diaNoFuso(ultima), hoje) ?? 0
  // An unknown expiry counts as infinitely far and raises no warning. With 31 days left there is
  // none, 30 gives "30 dia(s)", and 0 or less gives "breve".
  const faltam = diasEntre(hoje, diaNoFuso(expira)) ?? Number.POSITIVE_INFINITY
  const ligadas = contas.filter(({ contaFinanceiraId }) => contaFinanceiraId).length
  return {
    extrato: ultima ? `extrato recebido em ${dataHoraBr(ultima)}` : 'nenhum extrato recebido ainda',
    semNovidade: parada > DIAS_SEM_NOVIDADE ? ` — ${parada} dias sem novidade` : '',
    contas: ligadas
      ? `${ligadas} de ${contas.length} conta(s) ligadas`
      : `${contas.length} conta(s) no banco, nenhuma ligada ainda`,
    vencimento:
      faltam > DIAS_DE_AVISO_DO_VENCIMENTO
        ? ''
        : `a autorização vence em ${faltam > 0 ? `${faltam} dia(s)` : 'breve'} (${diaBr(expira)}) — reconecte antes para o extrato não secar`,
  }
}

const MENOS_DIGITOS = 4

/** Há bancos que escrevem a agência antes da conta, completam com zeros ou deixam o dígito de fora. */
function terminaNaConta(numero: string, conta: string): boolean {
  const semZeros = conta.replace(/^0+/, '')
  // The minimum length keeps a blank or very short number from matching nearly everything.
  const termina = (um: string, outro: string) => outro.length >= MENOS_DIGITOS && um.endsWith(outro)
  // Three tries, all on digits: bank 1234900015 ends in 900015; bank 90001 matches 900015 without
  // its last digit; bank 900015 without its last digit matches 90001.
  return termina(numero, semZeros) || termina(numero, semZeros.slice(0, -1)) || termina(numero.slice(0, -1), semZeros)
}

/** A conta do sistema com o mesmo número ou, sem ela, com que o número termina, se for uma só. */
export function contaProposta({ numero }: Pick<ContaNoBanco, 'numero'>, contas: readonly ContaFinanceira[]): string {
  const digitos = soDigitos(numero)
  if (!digitos) return ''
  const ativas = contas.filter(({ ativo }) => ativo !== false)
  const iguais = ativas.filter(({ conta }) => soDigitos(conta) === digitos)
  // Two exact matches give no proposal, and the looser comparison is not tried. An ambiguous
  // number is left for the person to choose.
  const [unica, outra] = iguais.length
    ? iguais
    : ativas.filter(({ conta }) => terminaNaConta(digitos, soDigitos(conta)))
  return unica && !outra ? unica.id : ''
}

/**
 * A missing balance becomes NaN and the record gets no saldo at all, while a balance of zero is
 * finite and is kept.
 */
export const novaContaDoBanco = (
  { nome, numero, tipo, saldoCentavos = Number.NaN }: ContaNoBanco,
  instituicao: string,
  empresaId: string,
  hoje: Dia,
): Omit<ContaFinanceira, 'id'> => ({
  apelido: `${instituicao} · ${nome}`.trim(),
  tipo,
  banco: instituicao,
  agencia: '',
  conta: numero,
  empresaId,
  ativo: true,
  observacao: '',
  ...(Number.isFinite(saldoCentavos) && {
    saldo: { valorCentavos: Math.round(saldoCentavos), em: hoje, origem: 'api' },
  }),
})
