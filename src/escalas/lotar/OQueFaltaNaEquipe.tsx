/*
 * Warns about benefits the team of a posto misses because the personnel files do not say so. The
 * outer component checks access and an empty team before the inner one starts reading; the inner
 * one joins files and posto risk and turns the gaps into sentences.
 */
import { onde } from '@nuvem/cliente/banco'
import { CAMPO_ID } from '@nuvem/comum/consulta'
import { oQueFaltaDizer } from '@/beneficios/oQueFaltaDizer'
import { fichaNaData } from '@/cadastro/contrato/vigenciaContratual'
import type { Funcionario } from '@/cadastro/tipos'
import type { Dia } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { agruparPor } from '@/data/empresa/agruparPor'
import { useCollection, useDoc } from '@/data/leituras/ganchos'
import { emLista } from '@/data/texto/basico'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useAuth } from '@/sessao/contexto'
import { podeAbrir } from '@/sessao/permissoes/decidir'
import type { Posto, RiscoDoPosto } from '../tipos'

/** O que a equipe deixa de receber neste posto porque ninguém o disse nas fichas: uma frase por assunto, com os nomes. */
function faltasDaEquipe(
  fichas: readonly Funcionario[],
  posto: Posto,
  risco: Partial<RiscoDoPosto> | null,
  dia: Dia,
): string[] {
  // Each file is taken as it stands on dia, and one person may bring several gaps, each carrying
  // the name used in the sentences.
  const faltas = fichas.flatMap(ficha =>
    oQueFaltaDizer(fichaNaData(ficha, dia), { posto, risco }, dia).map(falta => ({ ...falta, nome: ficha.nome })),
  )
  // One sentence per adicional, so a person missing two of them is named in both.
  const semRisco = agruparPor(
    faltas.filter(falta => falta.falta === 'risco'),
    ({ adicional }) => adicional,
  )
  const semVales = faltas.filter(({ falta }) => falta === 'vales')
  const nomesDe = (quem: readonly { nome: string }[]) => emLista(quem.map(({ nome }) => nome))
  // Keeps verb and number in agreement: one person gives '1 pessoa não a recebe', three give '3
  // pessoas não a recebem'.
  const contar = (quem: readonly unknown[], uma: string, muitas: string) =>
    quem.length === 1 ? `1 pessoa ${uma}` : `${quem.length} pessoas ${muitas}`
  return [
    ...[...semRisco].map(
      ([adicional, quem]) =>
        `O posto foi vendido com ${adicional}, e ${contar(quem, 'não a recebe', 'não a recebem')}: ${nomesDe(quem)}.`,
    ),
    ...(semVales.length
      ? [
          `${contar(semVales, 'não tem na ficha se recebe vales', 'não têm na ficha se recebem vales')}: ${nomesDe(semVales)}.`,
        ]
      : []),
  ]
}

interface Props {
  posto: Posto
  funcionarioIds: readonly string[]
}

function Faltas({ posto, funcionarioIds }: Props) {
  const fichas = useCollection('funcionarios', onde(CAMPO_ID, 'in', funcionarioIds))
  const risco = useDoc('postos_risco', posto.id)
  // Stays silent until both reads succeed, since a partial read could report gaps that do not
  // exist. A risk document without data is no failure and goes on as null.
  if ([fichas, risco].some(({ carregando, erro }) => carregando || erro) || fichas.semAcesso) return null
  return faltasDaEquipe(fichas.data, posto, risco.data ?? null, hoje()).map(frase => <Aviso key={frase}>{frase}</Aviso>)
}

export function OQueFaltaNaEquipe(props: Props) {
  const { role, permissoes, isSuperAdmin } = useAuth()
  // Decided before Faltas mounts, because its hooks start reading as soon as it renders. Without a
  // role the answer is no.
  const abreAsFichas = !!role && podeAbrir(role, 'funcionarios', permissoes, isSuperAdmin)
  return abreAsFichas && props.funcionarioIds.length > 0 && <Faltas {...props} />
}
