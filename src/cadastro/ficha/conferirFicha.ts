/*
 * Gathers all the reasons a ficha cannot be saved, each with the tab and, where there is one, the
 * field to correct. conferirFicha runs its checks in sequence and goes on after a failure, so the
 * order of faltas is the order of the code. Most checks look only at fields listed in mudaram, and
 * the contract ones compare the form with the stored ficha. The eSocial block is checked last and
 * comes back merged for saving.
 */
import { conferirExcecaoDeBeneficio } from '@/beneficios/ficha/excecao'
import { lerAdesoes } from '@/beneficios/perfis/lerOutrosBeneficios'
import { cpfValido, limparDocumento } from '@/data/texto/documento'
import { ehHoraDigitada } from '@/data/ui/formulario/dataDigitada'
import { MAIOR_ALMOCO_AUTOMATICO_MIN } from '@/escalas/batidas/turnosDeBatidas'
import { MENSAGEM_FOLGA_NOS_SETE_DIAS } from '@/escalas/jornada/escalaLei'
import { folgaNosSeteDias } from '@/escalas/lotar/conferirLotacao'
import type { Lotacao } from '@/escalas/tipos'
import { ADMISSAO_ANTES_DA_SAIDA, admissaoDepoisDoAnterior, MATRICULA_QUE_ACABOU, usaMatriculaDe } from '../readmissao'
import { erroDaSaida } from '../saida/ultimoDia'
import type { EsocialDaFicha, Funcionario } from '../tipos'
import { ehEmpregado, ehFreelancer } from '../vinculo'
import { conferirBlocoEsocial, type RascunhoDoEsocial } from './blocoEsocial'
import { diaDaContratacao } from './contratacao'
import type { ChaveDaAba, DireitosNaFicha, FormularioDaFicha, FormularioDaLotacao } from './tipos'

/** Por que a ficha não foi salva, e onde se corrige. */
export interface FaltaNaFicha {
  mensagem: string
  aba: ChaveDaAba
  /**
   * Left out when the fault belongs to no single control, as with the days off.
   */
  campo?: string
}

interface FichaAConferir {
  form: FormularioDaFicha
  /** Os campos do bloco que a pessoa mudou. */
  esocial: RascunhoDoEsocial | undefined
  guardada: Funcionario | null
  /** A escala como fica ao salvar; nula quando ninguém mexeu nela. */
  lotacao: FormularioDaLotacao | null
  /** As das lotações em vigor, com a que está na tela. */
  jornadas: readonly Pick<Lotacao, 'tipoJornada'>[]
  /** O que a conferência da escala ainda não deixa passar. */
  impedimentoDaEscala?: string | null
  /** Um dado antigo torto não impede de corrigir o telefone: só se confere o que mudou. */
  mudaram: readonly (keyof FormularioDaFicha)[]
  /**
   * Only editar and esocial are consulted here.
   */
  pode: DireitosNaFicha
}

const HORAS = ['horaEntrada', 'horaSaida', 'almocoSaida', 'almocoVolta'] as const

/** Os outros campos do bloco estão na aba do contrato. */
const ABA_DO_ESOCIAL: Partial<Record<keyof EsocialDaFicha, ChaveDaAba>> = {
  codMunicNascto: 'pessoais',
  codMunicEndereco: 'endereco',
}

export function conferirFicha({
  form,
  esocial,
  guardada,
  lotacao,
  jornadas,
  impedimentoDaEscala,
  mudaram,
  pode,
}: FichaAConferir): { faltas: FaltaNaFicha[]; esocial: EsocialDaFicha | null } {
  const faltas: FaltaNaFicha[] = []
  const faltar = (aba: ChaveDaAba, mensagem: string, campo?: string) =>
    void faltas.push({ mensagem, aba, ...(campo && { campo }) })
  // True when at least one of the given fields was changed.
  const mudou = (...campos: (keyof FormularioDaFicha)[]) => campos.some(campo => mudaram.includes(campo))
  if (pode.editar && !form.nome.trim()) faltar('identificacao', 'Escreva o nome da pessoa.', 'nome')
  // An emptied CPF passes, since limparDocumento leaves nothing to check.
  if (mudou('cpf') && limparDocumento(form.cpf) && !cpfValido(form.cpf))
    faltar('identificacao', 'Este CPF não existe: confira os números.', 'cpf')
  const { admissao } = form
  // Changing either date rechecks the pair, and the fault is shown on the leaving date even if the
  // admission was the one edited.
  const naSaida = mudou('admissao', 'desligamentoEm') && erroDaSaida(form, form.desligamentoEm)
  if (naSaida) faltar('rescisao', naSaida, 'desligamentoEm')
  // The typed admission goes over the stored one, while the earlier contracts still come from the
  // stored ficha.
  if (mudou('admissao') && !admissaoDepoisDoAnterior({ ...guardada, admissao }))
    faltar('contrato', ADMISSAO_ANTES_DA_SAIDA, 'admissao')
  const eraFreelancer = mudou('vinculo') && ehFreelancer(guardada)
  // False when the admission is not a full ISO day, or when someone employed before still has the
  // day they came back as a freelancer.
  const contratada = eraFreelancer && !!diaDaContratacao(guardada, form)
  if (eraFreelancer && ehEmpregado(form) && !contratada)
    faltar(
      'contrato',
      'Escreva a admissão: sem ela, a folha pagaria também os dias que a pessoa recebeu por diária.',
      'admissao',
    )
  // One jornada that is not Freelancer is enough to pass. An empty list makes every true, so the
  // jornada is asked for then too.
  if (contratada && ehEmpregado(form) && jornadas.every(ehFreelancer))
    faltar(
      'contrato',
      'Escolha a jornada: com “Freelancer”, os dias do emprego seriam pagos também por diária.',
      'tipoJornada',
    )
  const jaAcabou = (numero: string | undefined) => usaMatriculaDe(guardada?.contratosAnteriores, numero)
  // A hire checks the matrícula even if nobody touched it, because the form may still carry the
  // number of the contract that ended.
  if ((contratada || mudou('matricula')) && jaAcabou(form.matricula))
    faltar('identificacao', MATRICULA_QUE_ACABOU, 'matricula')
  // Needs no mudou: esocial holds only what the person changed in the block.
  if (jaAcabou(esocial?.matriculaNoEsocial)) faltar('contrato', MATRICULA_QUE_ACABOU, 'esocial.matriculaNoEsocial')
  // Empty hours pass here; the fixed lunch has its own check for them.
  for (const campo of HORAS)
    if (lotacao?.[campo] && !ehHoraDigitada(lotacao[campo])) faltar('contrato', 'Escreva a hora como 07:00.', campo)
  // Points at the missing end, or at the exit when both are missing.
  if (lotacao?.almocoFixo && (!lotacao.almocoSaida || !lotacao.almocoVolta))
    faltar(
      'contrato',
      'Almoço com hora fixa pede a saída e a volta.',
      lotacao.almocoSaida ? 'almocoVolta' : 'almocoSaida',
    )
  // Falls to 0, which cannot exceed the limit, when the minutes did not change or the automatic
  // lunch is off.
  const almoco = mudou('almocoAutomaticoMin') && form.almocoAutomatico ? Number(form.almocoAutomaticoMin ?? 0) : 0
  if (almoco > MAIOR_ALMOCO_AUTOMATICO_MIN)
    faltar('contrato', `O almoço a descontar vai até ${MAIOR_ALMOCO_AUTOMATICO_MIN} minutos.`, 'almocoAutomaticoMin')
  // Seven days off take precedence over whatever impediment the caller brought.
  const naEscala = folgaNosSeteDias(lotacao?.diasFolga) ? MENSAGEM_FOLGA_NOS_SETE_DIAS : impedimentoDaEscala
  if (naEscala) faltar('contrato', naEscala)

  const naExcecao = mudou('beneficioExcecao') ? conferirExcecaoDeBeneficio(form.beneficioExcecao) : null
  if (naExcecao) faltar('beneficios', naExcecao, 'beneficioExcecao')

  // lerAdesoes is called for the messages it puts in this list; only the first is shown.
  const nasAdesoes: string[] = []
  if (mudou('outrosBeneficios')) lerAdesoes(form.outrosBeneficios, nasAdesoes)
  if (nasAdesoes[0]) faltar('beneficios', nasAdesoes[0])

  const bloco = conferirBlocoEsocial({
    pode: pode.esocial,
    mudou: mudou('esocial'),
    salvo: guardada?.esocial,
    rascunho: esocial ?? {},
    admissao,
  })
  // The prefix makes the key the same one the eSocial controls use to find their error.
  if (bloco.tipo === 'erro') faltar(ABA_DO_ESOCIAL[bloco.campo] ?? 'contrato', bloco.motivo, `esocial.${bloco.campo}`)
  // A null block means untouched, not permitted or faulty. A block can also come back along with
  // faults from other tabs, so the caller has to look at faltas before saving.
  return { faltas, esocial: bloco.tipo === 'ok' ? bloco.esocial : null }
}
