import type { Dia } from '@/data/calendario/dias'
import { type PessoaDaEscolta, pendenciasDaPessoa, SEM_DIA } from './pendencias'
import type { ChaveDaLiberacao } from './tipos'

export interface SituacaoDoTripulante {
  motivo: string
  /** Não entra na equipe. */
  travada: boolean
  precisaLiberacao: boolean
}

/** O que se diz de uma pessoa a quem a escolhe para a equipe. */
export function situacaoDoTripulante(
  pessoa: PessoaDaEscolta | null | undefined,
  dia: Dia,
  { liberados = [], ocupada }: { liberados?: readonly ChaveDaLiberacao[]; ocupada?: boolean } = {},
): SituacaoDoTripulante {
  if (!pessoa) return { motivo: 'fora do cadastro', travada: true, precisaLiberacao: false }
  const pendencias = pendenciasDaPessoa(pessoa, dia || SEM_DIA)
  const restam = pendencias.filter(
    ({ chave, liberavel }) => !(liberavel && (liberados as readonly string[]).includes(chave)),
  )
  const travada = !!ocupada || restam.some(({ liberavel }) => !liberavel)
  const precisaLiberacao = !travada && restam.length > 0
  const motivo = [
    // Ao lado do nome da pessoa, a frase não o repete.
    ...pendencias.map(({ texto }) =>
      texto.replace(`${pessoa.nome}: `, '').replace(`${pessoa.nome} `, '').replace(/\.$/, ''),
    ),
    ocupada && 'já está em outra escolta',
    pessoa.cuidado?.replace(/\.$/, ''),
    precisaLiberacao && 'precisa de liberação de emergência',
    pendencias.length > 0 && !restam.length && 'liberado em emergência',
  ]
  return { motivo: motivo.filter(Boolean).join(' · '), travada, precisaLiberacao }
}
