/*
 * Holds the rules and the write behind the quick registration. The form is checked for its two
 * required fields, the face and the CPF are compared with the existing records, and
 * cadastrarNaHora then builds the person and face documents and saves them together. The
 * comparison writes nothing and cadastrarNaHora does not repeat it, so the caller must run it
 * first and act on its answer. The portrait is uploaded after the save, in the background.
 */
import type { Prestador, TipoDePix } from '@/cadastro/prestador'
import { enviarFotoDaPessoa } from '@/data/arquivos/envios'
import { agoraEmISO } from '@/data/calendario/fuso'
import { idNoAparelho } from '@/data/gravacao/idNoAparelho'
import { criarComId, updateItem } from '@/data/gravacao/itens'
import { novoDocumento } from '@/data/leituras/referencias'
import { gravarComPendencia } from '@/data/offline/gravarComPendencia'
import { gravarDaRua } from '@/data/offline/gravarDaRua'
import { type Descritor, descritorParaGravar } from '@/data/rosto/descritor'
import { duplicidadeFacial, rostosMaisParecidos } from '@/data/rosto/duplicidadeFacial'
import { LIMIAR_IDENTIDADE } from '@/data/rosto/faceLimiar'
import { primeiroNome, soDigitos } from '@/data/texto/basico'
import { formatarCpf } from '@/data/texto/documento'
import type { PedidoDeConfirmacao } from '@/data/ui/janelas/Confirmacao'
import { chavePixPelaForma } from '@/financeiro/pix/chavePix'
import type { BiometriaFacial } from '@/ponto/tipos'
import { VIGILANTE } from '../noite/textosDosLinks'

export interface FormularioRapido {
  nome: string
  cpf: string
  pixChave: string
  diariaCentavos: number
}

/**
 * Empty values are meaningful later: a blank pixChave is replaced by the CPF, and the daily rate
 * is stored as 0 cents.
 */
export const FORMULARIO_RAPIDO_VAZIO: FormularioRapido = { nome: '', cpf: '', pixChave: '', diariaCentavos: 0 }

const FALTA = 'Nome e CPF são obrigatórios.'

/**
 * Each field yields false or the message. Only presence is tested, so a CPF of "1" passes here
 * while a name made of spaces does not.
 */
export const errosDoCadastroRapido = ({ nome, cpf }: FormularioRapido) => ({
  nome: !nome.trim() && FALTA,
  cpf: !cpf.trim() && FALTA,
})

/** Onze dígitos soltos que não são o CPF da pessoa são um celular: como CPF, seriam a chave de um desconhecido. */
export function tipoDaChavePix(chave: string, cpf: string): TipoDePix {
  const digitos = soDigitos(chave)
  const pelaForma = chavePixPelaForma(chave)
  // The order matters: e-mail, random key and plus sign are settled by form before the digits are
  // counted. The last resort is by length.
  if (pelaForma?.includes('@')) return 'email'
  if (pelaForma && /^[0-9a-f-]{36}$/.test(pelaForma)) return 'aleatoria'
  if (pelaForma?.startsWith('+')) return 'celular'
  const ehDocumento = pelaForma !== null || digitos === soDigitos(cpf) || /^\d{9}-\d{2}$/.test(chave.trim())
  // Ten to thirteen digits that match no document form are a phone: 21999998888, next to the CPF
  // 529.982.247-25, gives celular. The rest falls to cpf, which also covers a CNPJ such as
  // 11.222.333/0001-81.
  return !ehDocumento && digitos.length >= 10 && digitos.length <= 13 ? 'celular' : 'cpf'
}

/**
 * At most one of the fields is filled in, and an empty object means nothing stands in the way.
 */
interface Repetido {
  impede?: string
  aviso?: string
  /** Quem foi bloqueado pode voltar com outro CPF: decide quem está com a pessoa. */
  bloqueado?: Prestador
}

/** O que o rosto e o CPF dizem de quem já tem ficha: `impede` para o cadastro, `aviso` não. */
export function conferirRepetido(
  { cpf }: Pick<FormularioRapido, 'cpf'>,
  descriptor: Descritor,
  rostos: readonly BiometriaFacial[],
  prestadores: readonly Prestador[],
): Repetido {
  const parecidos = rostosMaisParecidos(descriptor, rostos)
  const { decisao } = duplicidadeFacial(parecidos)
  const parecido = parecidos.melhor?.nome || 'outro cadastro'
  // The face is judged before the CPF, so a clear match is refused whatever number was typed.
  if (decisao === 'barrar') return { impede: `Este rosto já é de ${parecido} — use o check-in normal.` }
  // Digits are compared without punctuation, so 52998224725 finds 529.982.247-25. The first test
  // keeps a CPF without digits from matching records that have none either.
  const doCpf = prestadores.find(p => !!soDigitos(cpf) && soDigitos(p.cpf) === soDigitos(cpf))
  if (doCpf)
    return {
      impede: `Este CPF já é de ${doCpf.nome} (${doCpf.status ?? 'Ativo'}). Use o check-in normal — se o rosto não pega, refaça a biometria no cadastro.`,
    }
  // A porta tomaria um pelo outro, ainda que o mais parecido seja um colega que trabalha.
  const bloqueado = prestadores.find(
    ({ id, status }) => status === 'Bloqueado' && (parecidos.distancias.get(id) ?? Infinity) <= LIMIAR_IDENTIDADE,
  )
  // Comes before the suspicion below, so a blocked person within the threshold wins over a closer
  // active colleague. Someone with no measured distance counts as infinitely far and is not
  // picked.
  if (bloqueado) return { bloqueado }
  return decisao === 'suspeita'
    ? {
        aviso: `Cadastrando — o rosto lembra ${parecido}, confira depois se não é a mesma pessoa.`,
      }
    : {}
}

export const perguntaDoBloqueado = ({ nome, motivoBloqueio }: Prestador): PedidoDeConfirmacao => ({
  titulo: `O rosto lembra o de ${nome}`,
  tom: 'atencao',
  mensagem: `${nome} está com o cadastro bloqueado. Se for a mesma pessoa com outro CPF, não a cadastre.`,
  detalhes: motivoBloqueio ? [{ rotulo: 'Motivo do bloqueio', valor: motivoBloqueio }] : [],
  confirmar: 'É outra pessoa: cadastrar',
  cancelar: 'Voltar',
})

/**
 * Both nullable parts are optional extras: without descriptorV2 its two fields are left out of the
 * face document, and without retrato no upload is started.
 */
export interface RostoDoCadastro {
  descriptor: Descritor
  descriptorV2: number[] | null
  retrato: Blob | null
}

/** O retrato chega depois, se chegar: ninguém na porta espera por ele. */
async function guardarRetrato(prestadorId: string, rostoId: string, retrato: Blob): Promise<void> {
  // The upload has to finish first because both documents receive its address. The two updates
  // then run side by side, and one failing does not undo the other.
  const fotoUrl = await enviarFotoDaPessoa(prestadorId, retrato, 'prestadores')
  await Promise.all([
    gravarComPendencia(updateItem('prestadores', prestadorId, { fotoUrl })),
    gravarComPendencia(updateItem('biometria_eventos', rostoId, { fotoUrl })),
  ])
}

/** A ficha e o rosto entram juntos: só com a ficha, quem tentasse de novo seria recusado pelo CPF dela. */
export async function cadastrarNaHora(
  form: FormularioRapido,
  { descriptor, descriptorV2, retrato }: RostoDoCadastro,
): Promise<string> {
  // Both ids are created before the write, because the face document must point to the person and
  // the portrait later needs to find both.
  const id = idNoAparelho('pr')
  const rostoId = novoDocumento('biometria_eventos').id
  const nome = form.nome.trim()
  const cpf = formatarCpf(form.cpf)
  // Uses the formatted CPF, which tipoDaChavePix then recognises as the person's own and
  // classifies as cpf.
  const pixChave = form.pixChave.trim() || cpf
  const ficha: Omit<Prestador, 'id'> = {
    nome,
    cpf,
    funcoes: [VIGILANTE],
    diariaPadraoCentavos: form.diariaCentavos,
    pixTipo: tipoDaChavePix(pixChave, cpf),
    pixChave,
    provisorio: true,
    temBiometria: true,
    status: 'Ativo',
    observacoes: 'Cadastro rápido feito no evento — RH deve completar endereço e documentos.',
  }
  // Spreading null adds nothing, so the second descriptor and its timestamp are present together
  // or not at all.
  const rosto = {
    funcionarioId: id,
    nome,
    descriptor: descritorParaGravar(descriptor),
    ativo: true,
    ...(descriptorV2 && { descriptorV2, descriptorV2Em: agoraEmISO() }),
  }
  const gravacao = criarComId('prestadores', id, ficha, undefined, [
    { name: 'biometria_eventos', id: rostoId, data: rosto, criar: true },
  ])
  // Awaited before the portrait is touched: if the save is rejected, no photo is sent for a person
  // who does not exist.
  await gravarDaRua(gravacao, `Cadastro de ${nome}`)
  // Not awaited, so the answer returns at once. A failure is only logged, and the registration
  // stands without a photo.
  if (retrato)
    void guardarRetrato(id, rostoId, retrato).catch((erro: Error) =>
      console.warn('[checkin] o retrato do cadastro rápido não subiu', erro.message),
    )
  return `${primeiroNome(nome)} cadastrado (provisório). Para registrar a entrada, escale a pessoa no evento (ou use a substituição no tablet da porta).`
}
