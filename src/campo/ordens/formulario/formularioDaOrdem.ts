import { porCampo } from '@/data/ui/formulario/errosPorCampo'
import { semLinhasVazias } from '../../plano/campos'
import { instanteEditado, paraEditar } from '../DiaEHora'
import { errosDaOrdem, type OrdemNova, type OrdemServico } from '../ordemDeServico'

/** Em edição, as horas são as do relógio: "2027-01-04T08:00". */
export const abrirFormulario = (ordem: OrdemNova | OrdemServico): OrdemNova => ({
  ...ordem,
  inicioPrevisto: paraEditar(ordem.inicioPrevisto),
  fimPrevisto: paraEditar(ordem.fimPrevisto),
})

export const errosDoFormulario = (form: OrdemNova) => porCampo(errosDaOrdem(form))

/** O que o formulário escreve numa ordem que existe. */
export const camposEditados = (form: OrdemNova) => ({
  titulo: form.titulo.trim(),
  prioridade: form.prioridade,
  natureza: form.natureza,
  escopo: form.escopo,
  instrucoes: semLinhasVazias(form.instrucoes),
  riscos: semLinhasVazias(form.riscos),
  epis: semLinhasVazias(form.epis),
  materiais: semLinhasVazias(form.materiais),
  garantias: form.garantias,
  funcoes: semLinhasVazias(form.funcoes),
  equipe: form.equipe,
  campos: form.campos,
  respostas: form.respostas,
  inicioPrevisto: instanteEditado(form.inicioPrevisto),
  fimPrevisto: instanteEditado(form.fimPrevisto),
  sla: form.sla,
  exigeFotos: form.exigeFotos,
  exigeAceite: form.exigeAceite,
  local: form.local,
  contato: form.contato,
  responsavelId: form.responsavelId,
  responsavelNome: form.responsavelNome,
  recorrenciaDias: form.recorrenciaDias || null,
  observacao: form.observacao || '',
  checklist: form.checklist.filter(({ texto }) => texto.trim()),
})

export const ordemParaAbrir = (form: OrdemNova, agora: string, dia: string): OrdemNova => ({
  ...form,
  ...camposEditados(form),
  abertaEm: agora,
  dia,
})
