/*
 * Checks the letter's form against the chosen records and yields either every problem found or the
 * snapshot to be stored. The snapshot copies names, documents and addresses instead of pointing to
 * them, so later changes in the records do not alter an issued letter. diaDaCarta settles which
 * day the letter speaks of; the caller uses it to pick the post and the company, and validarCarta
 * to pick the person's job title.
 */
import { contratoNaData } from '@/cadastro/contrato/vigenciaContratual'
import type { Cliente, Empresa, Funcionario } from '@/cadastro/tipos'
import { type Dia, ehDiaIso } from '@/data/calendario/dias'
import { formatarCnpj, formatarCpf, limparDocumento } from '@/data/texto/documento'
import type { Posto } from '@/escalas/tipos'
import { enderecoDeImagem } from '../enderecoDeImagem'
import type { CartaDeApresentacao, RetratoDaCarta } from '../tipos'
import { type IdDoMotivo, LIMITES_DA_CARTA, motivosDaCarta } from './motivosDaCarta'

export interface FormularioDaCarta
  extends Pick<
    CartaDeApresentacao,
    'data' | 'local' | 'motivoOutro' | 'inicio' | 'fim' | 'horario' | 'escala' | 'observacao' | 'destinatario'
  > {
  /**
   * The empty string means no reason chosen yet; validarCarta turns it into a problem, so it does
   * not reach the snapshot.
   */
  motivo: IdDoMotivo | ''
  mascararCpf: boolean
}

/** Os cadastros de que a carta copia, com a empresa e o cliente do dia dela. */
export interface CadastrosDaCarta {
  funcionario: Funcionario | null | undefined
  posto: Pick<Posto, 'id' | 'clienteId'> | null | undefined
  /**
   * May be missing without stopping the letter: no rule asks for it, and clienteId then falls back
   * to the one in the post.
   */
  cliente: Pick<Cliente, 'id'> | null | undefined
  empresa: Empresa | null | undefined
}

/** O dia de que ela fala: aquele em que a pessoa chega, ou o da própria carta, se a escrevem com ela já no posto. */
export function diaDaCarta({ data, inicio, fim }: Pick<FormularioDaCarta, 'data' | 'inicio' | 'fim'>): Dia {
  // ISO dates compare correctly as text. A letter of 2024-03-10 for a start on 2024-03-15 gives
  // the 15th. One written on 2024-03-20 for a period from the 1st to the 12th gives the 12th,
  // since the end caps the result.
  const dia = inicio > data ? inicio : data
  return fim && fim < dia ? fim : dia
}

/**
 * The second trim removes a space that the cut may leave at the end; null and undefined become an
 * empty string.
 */
const cortar = (texto: string | null | undefined, limite: keyof typeof LIMITES_DA_CARTA): string =>
  (texto ?? '').trim().slice(0, LIMITES_DA_CARTA[limite]).trim()

/** "123.***.***-09", também quando a ficha veio de uma planilha que comeu os zeros da frente. */
function cpfMascarado(cpf: unknown): string {
  // An empty document stays empty, instead of becoming a mask with no digits around it.
  const numero = limparDocumento(cpf)
  return numero && `${numero.slice(0, 3)}.***.***-${numero.slice(-2)}`
}

function problemasDaCarta(form: FormularioDaCarta, { funcionario, posto, empresa }: CadastrosDaCarta): string[] {
  // The order of the two dates is compared only when both are valid. An empty end means an open
  // period and breaks no rule, while a malformed one already has its own message.
  const datas = ehDiaIso(form.inicio) && ehDiaIso(form.fim)
  const regras: [falta: boolean, frase: string][] = [
    [!funcionario, 'Escolha o colaborador.'],
    [!posto, 'Escolha o posto para onde a pessoa vai.'],
    [
      !empresa,
      'A ficha do colaborador não diz a empresa empregadora (CNPJ contratante) — preencha na aba Identificação.',
    ],
    [!ehDiaIso(form.data), 'A data da carta está inválida.'],
    [!ehDiaIso(form.inicio), 'Informe a partir de quando a pessoa vai ao posto.'],
    [!!form.fim && !ehDiaIso(form.fim), 'A data final do período está inválida.'],
    [datas && form.fim < form.inicio, 'O fim do período vem antes do início.'],
    [!motivosDaCarta.some(({ id }) => id === form.motivo), 'Escolha o motivo.'],
    [form.motivo === 'outro' && !form.motivoOutro.trim(), 'Escreva o motivo — "Outro" não sai em branco no papel.'],
    [!form.horario.trim(), 'Informe o horário (ex.: 07:00 às 19:00).'],
    [!form.destinatario.nome.trim(), 'Informe a quem a carta é endereçada (o cliente).'],
    [!!funcionario && !funcionario.nome?.trim(), 'A ficha está sem o nome.'],
  ]
  // Keeps the phrases of the rules that failed, in the order listed above, so the person sees them
  // all at once.
  return regras.flatMap(([falta, frase]) => (falta ? [frase] : []))
}

/** O que falta para emitir, tudo de uma vez, ou a carta como vai ser guardada. */
export function validarCarta(
  form: FormularioDaCarta,
  cadastros: CadastrosDaCarta,
): { problemas: string[]; retrato?: undefined } | { problemas?: undefined; retrato: RetratoDaCarta } {
  const problemas = problemasDaCarta(form, cadastros)
  const { funcionario, posto, cliente, empresa } = cadastros
  // The tests after the length repeat rules already checked above; they are there so that
  // TypeScript knows these values are present from here on.
  if (problemas.length || !funcionario || !posto || !empresa || !form.motivo) return { problemas }
  const { destinatario } = form
  return {
    retrato: {
      data: form.data,
      local: cortar(form.local, 'local'),
      funcionarioId: funcionario.id,
      postoId: posto.id,
      clienteId: cliente?.id || posto.clienteId || '',
      empresaId: empresa.id,
      motivo: form.motivo,
      motivoOutro: form.motivo === 'outro' ? cortar(form.motivoOutro, 'motivoOutro') : '',
      inicio: form.inicio,
      fim: form.fim,
      horario: cortar(form.horario, 'horario'),
      escala: cortar(form.escala, 'escala'),
      observacao: cortar(form.observacao.replace(/\r\n?/g, '\n'), 'observacao'),
      destinatario: {
        nome: cortar(destinatario.nome, 'nome'),
        posto: cortar(destinatario.posto, 'nome'),
        endereco: cortar(destinatario.endereco, 'endereco'),
        aosCuidados: cortar(destinatario.aosCuidados, 'nome'),
      },
      pessoa: {
        nome: cortar(funcionario.nome, 'nome'),
        funcao: cortar(contratoNaData(funcionario, diaDaCarta(form)).cargo, 'funcao'),
        matricula: cortar(funcionario.matricula, 'documento'),
        rg: cortar(funcionario.rg, 'documento'),
        rgOrgao: cortar(funcionario.rgOrgao, 'documento'),
        cpf: (form.mascararCpf ? cpfMascarado : formatarCpf)(funcionario.cpf),
        fotoUrl: enderecoDeImagem(funcionario.fotoUrl),
      },
      empresa: {
        nome: cortar(empresa.nome, 'nome'),
        cnpj: cortar(formatarCnpj(empresa.cnpj), 'documento'),
        endereco: cortar(empresa.endereco, 'endereco'),
        telefone: cortar(empresa.telefone, 'telefone'),
        email: cortar(empresa.emailContato, 'email'),
      },
    },
  }
}
