/*
 * Turns the choice made in the sending window into requests and describes what came of them.
 * Everything enters through enviarPelaFicha, which repeats the form's checks and hands over to the
 * function of that choice. Transfers and outside admissions first save data on the record and
 * then, where an event is needed, go on through the plain admission. Each path returns lines for
 * the window and a short notice, which is null when the lines alone should tell the story.
 */
import type { AmbienteDoEsocial } from '@/cadastro/esocial/ambiente'
import { mensagemDoErroDoEsocial, pedirAoEsocial } from '@/cadastro/esocial/pedirAoEsocial'
import type { Funcionario } from '@/cadastro/tipos'
import { ehDiaIso } from '@/data/calendario/dias'
import { agoraEmISO } from '@/data/calendario/fuso'
import { updateItem } from '@/data/gravacao/itens'
import { cnpjValido, limparDocumento } from '@/data/texto/documento'
import { type ErrosPorCampo, primeiroErro } from '@/data/ui/formulario/errosPorCampo'
import type { OrigemDoEvento } from '../../tipos'
import { gerarDaPessoa } from '../gerarDaPessoa'

export type EscolhaDaFicha = 'admissao' | 'alteracao' | 'transferencia' | 'outro-sistema' | 'cancelar'

/**
 * One set of fields serves all the choices, and each path reads only its own, so values typed
 * under another card do no harm here.
 */
export type CamposDoEnvio = Record<
  'cnpjAnterior' | 'matriculaAnterior' | 'dtTransf' | 'matricula' | 'recibo' | 'dtAlteracao' | 'motivo',
  string
>

export interface LinhaDoResultado {
  codigo: string
  rotulo: string
  texto: string
  tom: 'ok' | 'neutro' | 'erro'
}

interface Envio {
  ficha: Funcionario
  ambiente: AmbienteDoEsocial
  campos: CamposDoEnvio
}

type Resultado = { linhas: LinhaDoResultado[]; aviso: string | null }

const ROTULOS = { 'S-2200': 'Admissão', 'S-2205': 'Dados pessoais', 'S-2206': 'Contrato' }

/**
 * A refusal comes back as a line instead of being thrown, which lets a choice with two events
 * report each one separately.
 */
async function gerarUmEvento(ficha: Funcionario, codigo: keyof typeof ROTULOS, origem?: OrigemDoEvento) {
  const linha = (tom: LinhaDoResultado['tom'], texto: string) => ({ codigo, rotulo: ROTULOS[codigo], texto, tom })
  try {
    const { situacao } = await gerarDaPessoa(ficha, codigo, origem)
    const onde = situacao === 'rascunho' ? 'em rascunho — aprove na Central do eSocial' : 'na fila para o governo'
    return linha('ok', `gerado, ${onde}`)
  } catch (erro) {
    const texto = mensagemDoErroDoEsocial(erro)
    // "Nothing changed" arrives as an error and is recognised by its text. If that sentence is
    // reworded at its source, the line turns from neutral into an error.
    return /nada mudou/i.test(texto) ? linha('neutro', 'nada mudou desde o último envio aceito') : linha('erro', texto)
  }
}

/** O que falta digitar em cada escolha. */
export function errosDoEnvio(escolha: EscolhaDaFicha, { ficha, campos }: Omit<Envio, 'ambiente'>): ErrosPorCampo {
  // Each value is either the sentence to show or false, and false means that the field is in
  // order. Choices with nothing to type return an empty object.
  const { dtTransf } = campos
  if (escolha === 'alteracao')
    return { dtAlteracao: !ehDiaIso(campos.dtAlteracao) && 'Escolha a data em que a alteração vale.' }
  if (escolha === 'outro-sistema')
    return {
      matricula:
        !campos.matricula.trim() && 'Diga a matrícula com que a pessoa está no eSocial (a do sistema anterior).',
    }
  if (escolha !== 'transferencia') return {}
  // The days are ISO text, so comparing strings follows the calendar. For an admission on
  // 2020-05-01, a transfer on that same day is refused and one on 2020-05-02 passes. Without an
  // admission date on the record, only the format is checked.
  return {
    cnpjAnterior:
      !cnpjValido(limparDocumento(campos.cnpjAnterior)) && 'O CNPJ da empresa de onde a pessoa veio não é válido.',
    matriculaAnterior:
      !campos.matriculaAnterior.trim() && 'Diga a matrícula que a pessoa tinha na empresa de onde veio.',
    dtTransf:
      (!ehDiaIso(dtTransf) && 'Diga o dia da transferência.') ||
      (!!ficha.admissao &&
        dtTransf <= ficha.admissao &&
        'O dia da transferência tem de ser depois da admissão original (a da ficha).'),
  }
}

async function admitir({ ficha }: Envio): Promise<Resultado> {
  const linha = await gerarUmEvento(ficha, 'S-2200')
  return { linhas: [linha], aviso: linha.tom === 'ok' ? 'Admissão gerada para o eSocial.' : null }
}

async function alterar({ ficha, campos: { dtAlteracao } }: Envio): Promise<Resultado> {
  // The two events go one after the other, and the contract one is requested even when the
  // personal data one was refused or had no changes.
  const linhas = [
    await gerarUmEvento(ficha, 'S-2205', { dtAlteracao }),
    await gerarUmEvento(ficha, 'S-2206', { dtAlteracao }),
  ]
  // One event generated and one unchanged gives "1 evento(s)". None generated, with one unchanged
  // and one refused, gives a null notice, and the lines show both outcomes.
  const gerados = linhas.filter(({ tom }) => tom === 'ok').length
  if (gerados) return { linhas, aviso: `${gerados} evento(s) gerado(s) para o eSocial.` }
  const nadaMudou = linhas.every(({ tom }) => tom === 'neutro')
  return { linhas, aviso: nadaMudou ? 'Nada mudou desde o último envio aceito ao eSocial.' : null }
}

async function admitirPorTransferencia(envio: Envio): Promise<Resultado> {
  const { ficha, campos } = envio
  const { dtTransf } = campos
  const cnpjAnterior = limparDocumento(campos.cnpjAnterior)
  const matriculaAnterior = campos.matriculaAnterior.trim()
  // The window has no field for the note, so the one already on the record is carried into the
  // object being written.
  const observacao = ficha.esocial?.transferencia?.observacao ?? ''
  // The transfer is saved before the admission is requested. If saving fails, no event is
  // requested; if the event is refused, the saved data stays and fills the form on the next
  // opening.
  await updateItem('funcionarios', ficha.id, {
    'esocial.transferencia': { tpAdmissao: '2', cnpjAnterior, matriculaAnterior, dtTransf, observacao },
  })
  return admitir(envio)
}

async function ligarAoOutroSistema(envio: Envio): Promise<Resultado> {
  const matricula = envio.campos.matricula.trim()
  // The receipt is optional, and a blank one is stored as null.
  const recibo = envio.campos.recibo.trim() || null
  await updateItem('funcionarios', envio.ficha.id, {
    'esocial.admissaoNoGoverno': { recibo, informadoEm: agoraEmISO(), informadoPor: 'DP' },
    'esocial.matriculaNoEsocial': matricula,
  })
  // In production the admission already exists, so linking the record is enough and no event is
  // created. In another environment the link is saved as well, but an S-2200 is still generated.
  if (envio.ambiente !== 'producao') return admitir(envio)
  const texto = 'marcada como já admitida no eSocial; daqui para a frente vão as alterações, a folha e o desligamento'
  return {
    linhas: [{ codigo: 'S-2200', rotulo: 'Ficha ligada', texto, tom: 'ok' }],
    aviso: 'Ficha ligada à admissão do outro sistema.',
  }
}

async function cancelar({ ficha, ambiente, campos }: Envio): Promise<Resultado> {
  // The server decides what is discarded, what is excluded and whether the record is cancelled at
  // once. The lines below only report its answer.
  const { descartados, exclusoes, fichaCancelada } = await pedirAoEsocial<
    typeof import('../contratacao/servidor/cancelarContratacao.acao')
  >({
    acao: 'cancelarContratacao',
    empresaId: ficha.empresaId ?? '',
    funcionarioId: ficha.id,
    motivo: campos.motivo.trim(),
  })
  // Returns a list of one line or none, so that the spreads below leave out whatever did not
  // happen: zero discarded events add no line.
  const linha = (vale: unknown, codigo: string, rotulo: string, texto: string): LinhaDoResultado[] =>
    vale ? [{ codigo, rotulo, texto, tom: 'ok' }] : []
  // The record follows the exclusion only in production, so the sentence must not promise that in
  // a test environment.
  const naFicha =
    ambiente === 'producao'
      ? 'quando a da admissão for aceita, a ficha passa sozinha a "contratação cancelada"'
      : 'no teste a ficha não muda'
  const fora = `${descartados.length} evento(s) que nunca foram aceitos foram descartados`
  const pedidas = `${exclusoes.length} pedida(s) ao governo, uma de cada vez, a admissão por último — ${naFicha}`
  const agora =
    'contratação cancelada agora (nada desta pessoa tinha sido aceito pelo governo): saiu da folha, da escala e do relógio'
  return {
    linhas: [
      ...linha(descartados.length, 'descarte', 'Fora da fila', fora),
      ...linha(exclusoes.length, 'S-3000', 'Exclusões (S-3000)', pedidas),
      ...linha(fichaCancelada, 'ficha', 'Ficha', agora),
    ],
    aviso: fichaCancelada
      ? 'Contratação cancelada.'
      : 'Cancelamento pedido ao eSocial. A ficha acompanha cada exclusão na linha do tempo.',
  }
}

/**
 * The Record type requires a function for each choice, so adding one to EscolhaDaFicha does not
 * compile until it is handled here.
 */
const ENVIOS: Record<EscolhaDaFicha, (envio: Envio) => Promise<Resultado>> = {
  admissao: admitir,
  alteracao: alterar,
  transferencia: admitirPorTransferencia,
  'outro-sistema': ligarAoOutroSistema,
  cancelar,
}

/** A recusa de um evento é uma linha do resultado; o resto falha com a frase a mostrar. */
export async function enviarPelaFicha(escolha: EscolhaDaFicha, envio: Envio): Promise<Resultado> {
  // The window has already checked these fields; checking again here keeps any other caller from
  // saving or sending incomplete data.
  const erro = primeiroErro(errosDoEnvio(escolha, envio))
  if (erro) throw new Error(erro)
  return ENVIOS[escolha](envio)
}
