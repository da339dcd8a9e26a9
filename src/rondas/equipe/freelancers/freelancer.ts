import { noServidor } from '@nuvem/cliente/funcoes'
import { quemEntra } from '@/cadastro/quemEntra'
import { podeSerReadmitida } from '@/cadastro/readmissao'
import type { Funcionario } from '@/cadastro/tipos'
import { cargoDeFreelancer, ehFreelancer, vinculoFreelancer } from '@/cadastro/vinculo'
import { hoje } from '@/data/calendario/fuso'
import { gravarEdicao } from '@/data/gravacao/edicao'
import { addItem, deleteItem } from '@/data/gravacao/itens'
import { seVierATempo } from '@/data/gravacao/leituraAnterior'
import { refazerSeMudou } from '@/data/gravacao/refazerSeMudou'
import { lerComValores } from '@/data/leituras/umaVez'
import { comPontoFinal, primeiroNome, soDigitos } from '@/data/texto/basico'
import { guardaDiasDeEmpregado } from '@/escalas/jornada/jornadaPorData'
import { lotacaoEmVigor } from '@/escalas/jornada/lotacao'
import { encerrarLotacao, gravarLotacao } from '@/escalas/lotar/gravarLotacao'
import { passadoAoReabrir } from '@/escalas/lotar/passadoHerdado'
import type { Lotacao } from '@/escalas/tipos'

export interface FormularioDoFreelancer {
  nome: string
  cpf: string
  dataNasc: string
  tel: string
  empresaId: string
  observacoes: string
}

export const formularioDoFreelancer = (pessoa: Partial<Funcionario>): FormularioDoFreelancer => ({
  nome: pessoa.nome ?? '',
  cpf: pessoa.cpf ?? '',
  dataNasc: pessoa.dataNasc ?? '',
  tel: pessoa.tel ?? '',
  empresaId: pessoa.empresaId ?? '',
  observacoes: pessoa.observacoes ?? '',
})

export function errosDoFreelancer(
  { nome, cpf }: FormularioDoFreelancer,
  outros: readonly Pick<Funcionario, 'nome' | 'cpf'>[],
) {
  const limpo = nome.trim()
  const digitos = soDigitos(cpf)
  const repetido = digitos && outros.find(outro => soDigitos(outro.cpf) === digitos)
  return {
    nome: (limpo.length < 5 || !limpo.includes(' ')) && 'Escreva o nome completo.',
    cpf:
      (digitos.length !== 11 && 'CPF incompleto.') || (repetido && `Este CPF já está cadastrado (${repetido.nome}).`),
  }
}

const paraGravar = (form: FormularioDoFreelancer) => ({
  ...form,
  nome: form.nome.trim(),
  observacoes: form.observacoes.trim(),
})

/** Só muda quem trabalha por diária: a lista também mostra empregados que cobrem postos, e a folha os perderia. */
export async function salvarFreelancer(
  pessoa: Funcionario | null,
  aoAbrir: FormularioDoFreelancer,
  form: FormularioDoFreelancer,
): Promise<string> {
  if (!pessoa) {
    const nova = quemEntra({ vinculo: vinculoFreelancer, pontoDesde: hoje() })
    await addItem('funcionarios', { ...paraGravar(form), rg: '', ...nova, cargo: cargoDeFreelancer })
    return 'Freelancer cadastrado — já pode ser escalado na ronda.'
  }
  if (!ehFreelancer(pessoa)) throw new Error('Esta pessoa é empregada: os dados dela se mudam na ficha.')
  // Quem tinha saído volta com a gravação, e a data da saída o tiraria de novo.
  const deVolta = pessoa.desligamentoEm ? { desligamentoEm: '' } : {}
  await gravarEdicao('funcionarios', pessoa.id, paraGravar(aoAbrir), paraGravar(form), {
    sempre: { status: 'Ativo', ...deVolta },
  })
  return 'Freelancer atualizado.'
}

const voltar = noServidor<typeof import('./servidor/freelancerDeVolta.funcao')>('freelancerDeVolta')

/** Quem foi empregado e saiu: volta com a ficha que já tinha. */
export const quemJaTrabalhouAqui = (fichas: readonly Funcionario[], cpf: string): Funcionario | undefined =>
  fichas.find(
    ficha => soDigitos(ficha.cpf) === soDigitos(cpf) && !ehFreelancer(ficha) && podeSerReadmitida(ficha, hoje()),
  )

export async function trazerDeVolta(
  { id, nome }: Funcionario,
  { empresaId, tel, observacoes }: FormularioDoFreelancer,
): Promise<string> {
  await voltar({ fichaId: id, empresaId, tel, observacoes: observacoes.trim() })
  return `${primeiroNome(nome)} voltou, como freelancer — já pode ser escalado na ronda.`
}

export const ehDiaria = ({ tipoJornada }: Pick<Lotacao, 'tipoJornada'>): boolean => ehFreelancer({ tipoJornada })

export interface Escalacao {
  postoId: string
  horaEntrada: string
  horaSaida: string
}

interface Lugar {
  postoNome: string
  /** Todas as da pessoa. */
  lotacoes: readonly Lotacao[]
  /** De todos: uma lotação nova pode herdar o passado da anterior. */
  escalas: readonly Lotacao[]
}

/** Sobre as lotações como estão agora: um colega pode ter acabado de a escalar, de a tirar ou de a registrar como empregada. */
export const escalarFreelancer = (
  pessoa: Pick<Funcionario, 'id' | 'nome'>,
  escalacao: Escalacao,
  lugar: Lugar,
): Promise<string> =>
  refazerSeMudou(async () => {
    const lotacoes = await seVierATempo(
      () => lerComValores('escalas', 'funcionarioId', [pessoa.id]),
      async () => lugar.lotacoes,
    )
    return escalarNoPosto(pessoa, escalacao, { ...lugar, lotacoes })
  })

async function escalarNoPosto(
  pessoa: Pick<Funcionario, 'id' | 'nome'>,
  { postoId, horaEntrada, horaSaida }: Escalacao,
  { postoNome, lotacoes, escalas }: Lugar,
): Promise<string> {
  const noPosto = lotacoes.filter(lotacao => lotacao.postoId === postoId)
  const emVigor = noPosto.filter(lotacaoEmVigor)
  const existente = [...emVigor, ...noPosto].find(ehDiaria)
  // A jornada de um empregado não vira diária: dela saem o ponto e o salário dele.
  if (emVigor.length && !emVigor.some(ehDiaria))
    throw new Error(`${primeiroNome(pessoa.nome)} já é da equipe de ${comPontoFinal(postoNome)}`)
  const dados = {
    funcionarioId: pessoa.id,
    funcionarioNome: pessoa.nome,
    postoId,
    postoNome,
    horaEntrada,
    horaSaida,
    tipoJornada: vinculoFreelancer,
    status: 'Ativo' as const,
  }
  const passado = existente && passadoAoReabrir(existente, lotacoes, hoje())
  await gravarLotacao(existente?.id, { ...passado, ...dados }, { escalas, relida: existente })
  return `${primeiroNome(pessoa.nome)} escalado em ${postoNome} — já aparece na ronda daquele posto.`
}

export async function tirarDaEscala(lotacao: Lotacao, escalas: readonly Lotacao[]): Promise<string> {
  // A folha ainda conta por ela os dias em que a pessoa era empregada.
  if (guardaDiasDeEmpregado(lotacao)) await encerrarLotacao(lotacao, escalas)
  else await deleteItem('escalas', lotacao.id)
  return 'Escala removida.'
}

export const horarioDaEscala = ({ horaEntrada, horaSaida }: Pick<Lotacao, 'horaEntrada' | 'horaSaida'>): string =>
  [horaEntrada, horaSaida].filter(Boolean).join('–')
