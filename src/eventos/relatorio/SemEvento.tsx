import type { RespostaDoDocumento } from '@/data/leituras/colecoes'
import { porQueNaoAparece } from '@/data/leituras/estado'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { mensagemDeErro } from '@/sessao/erros/frases'

/** No lugar de uma noite que ainda não se tem: na rua, o sinal que falta não a apaga. */
export function SemEvento({ carregando, erro, semCopia }: Omit<RespostaDoDocumento<unknown>, 'data'>) {
  if (carregando) return <Esqueleto linhas={8} altura="h-12" />
  if (erro) return <ErroComTentar mensagem={mensagemDeErro(erro, 'ler o evento')} />
  return <Vazio titulo={porQueNaoAparece({ semCopia }, 'este evento')} />
}
