import type { ContratoDe } from '@nuvem/servidor/funcoes/acao'

/** Cada ação de `almoxarifadoAcao`: o que pede e o que responde está no arquivo dela. */
export type AcoesDoAlmoxarifado = ContratoDe<{
  documento: typeof import('../servidor/documento.acao')
  /** Guarda inteiro, sem mexer no estoque, o que esperou num aparelho e quem o manda já não pode gravar. */
  porLancarGuardar: typeof import('../servidor/porLancarGuardar.acao')
  porLancarLancar: typeof import('../servidor/porLancarLancar.acao')
  /** Não aconteceu: sai da lista, e fica guardado com o motivo. */
  porLancarNegar: typeof import('../servidor/porLancarNegar.acao')

  /** Responde o estorno, e não o estornado. */
  estornar: typeof import('../servidor/estornar.acao')

  /** A mesma chave não cria outra: a resposta pode ter-se perdido. */
  requisicaoCriar: typeof import('../servidor/requisicaoCriar.acao')
  requisicaoDecidir: typeof import('../servidor/requisicaoDecidir.acao')
  /** O que ainda falta entregar deixa de estar reservado. */
  requisicaoCancelar: typeof import('../servidor/requisicaoCancelar.acao')

  /** Sem itens, conta-se o almoxarifado inteiro. `escopo` diz por escrito o que se conta. */
  contagemAbrir: typeof import('../servidor/contagemAbrir.acao')
  /** Só as linhas que mudaram. Uma que a contagem não tinha entra nela. */
  contagemSalvar: typeof import('../servidor/contagemSalvar.acao')
  /** O que a conclusão ajustaria agora, só para quem a decide. */
  contagemDiferencas: typeof import('../servidor/contagemDiferencas.acao')
  /** Volta a receber números. */
  contagemDevolver: typeof import('../servidor/contagemDevolver.acao')
  contagemCancelar: typeof import('../servidor/contagemCancelar.acao')
  /** O motivo é só de quem também contou. */
  contagemConcluir: typeof import('../servidor/contagemConcluir.acao')

  migrarEstoqueAntigo: typeof import('../servidor/migrarEstoqueAntigo.acao')
}>

export type AcaoDoAlmoxarifado = keyof AcoesDoAlmoxarifado
