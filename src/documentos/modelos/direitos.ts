import type { MudancaDeDocumento } from '@nuvem/comum/acesso'
import { recusa } from '@nuvem/comum/erros'
import type { DadosCrus } from '@nuvem/comum/valores'
import { lerFalha } from '@/sessao/erros/falha'
import { type Ator, atorPode, atorPodeMudar } from '@/sessao/permissoes/ator'
import { podeAbrir } from '@/sessao/permissoes/decidir'
import { cuidaDoModelo } from '../crachas/direitos'

const abreModelos = ({ role, permissoes, isSuperAdmin }: Ator): boolean =>
  podeAbrir(role, 'modelos-documentos', permissoes, isSuperAdmin)

export const criaModelos = (quem: Ator): boolean => abreModelos(quem) && atorPode(quem, 'inserir')

export const mudaOModelo = (quem: Ator, modelo: { empresaId: string | null }): boolean =>
  abreModelos(quem) && atorPode(quem, 'editar') && cuidaDoModelo(quem, modelo)

/** Emite-o ou copia-o. */
export const usaOModelo = (quem: Ator, modelo: { empresaId: string | null }): boolean =>
  criaModelos(quem) && cuidaDoModelo(quem, modelo)

/** Os mais antigos não a dizem; 0, sem modelo. */
export const versaoDoModelo = (modelo: DadosCrus | null): number => (modelo ? Number(modelo.versao) || 1 : 0)

/** Para não se perder o que a pessoa escreveu, a página mostra esta recusa à parte. */
export const foiGravadoPorOutro = (erro: unknown): boolean => lerFalha(erro).detalhes.gravadoPorOutro === true

/** Uma versão só se escreve por cima da que a pessoa viu: a seguinte à guardada. */
export const gravaModelo = (quem: Ator, mudanca: MudancaDeDocumento): boolean => {
  const { antes, depois } = mudanca
  const pode =
    depois !== null &&
    abreModelos(quem) &&
    atorPodeMudar(quem, mudanca) &&
    [antes, depois].every(modelo => !modelo || cuidaDoModelo(quem, modelo))
  if (!pode || depois.versao === versaoDoModelo(antes) + 1) return pode
  throw recusa(
    `${antes?.atualizadoPor || 'Um colega'} gravou este modelo enquanto você o editava. Copie o seu texto, abra o modelo de novo e refaça a mudança.`,
    { gravadoPorOutro: true },
  )
}
