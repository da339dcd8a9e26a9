import { normalizarTexto } from '@/data/texto/basico'

/** O que toda proposta diz. Duas são raízes: valem com qualquer terminação. */
const termosBatidos = [
  'excelência',
  'soluções personalizadas',
  'altamente qualificad',
  'altamente treinad',
  'compromisso com a qualidade',
  'parceria de sucesso',
  'atendimento diferenciado',
  'referência no mercado',
  'melhor custo-benefício',
  'profissionais capacitados',
  'qualidade e eficiência',
  'satisfação garantida',
  'tecnologia de ponta',
  'atendimento personalizado',
  'sinônimo de confiança',
]

/** Um número, ou um nome depois da primeira palavra. */
const citaFato = (texto: string): boolean => /\d|\s[A-ZÁÉÍÓÚÂÊÔÃÕÇ][a-záéíóúâêôãõç]{2,}/.test(texto)

const SEM_FATO =
  'Este texto não cita nenhum número, nome ou horário. Se ele continua verdadeiro trocando o nome do cliente, é template — e o leitor sente na primeira linha.'

/** Conselhos a quem escreve; nenhum impede de salvar. */
export function avisosDoTexto(texto: string): string[] {
  const escrito = texto.trim()
  const semAcentos = normalizarTexto(escrito)
  const avisos = termosBatidos
    .filter(termo => semAcentos.includes(normalizarTexto(termo)))
    .map(
      termo =>
        `"${termo}" aparece em toda proposta que este cliente recebe — troque por um fato: um número, um horário, um nome.`,
    )
  return escrito.length > 20 && !citaFato(escrito) ? [...avisos, SEM_FATO] : avisos
}
