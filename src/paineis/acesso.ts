import type { TabelaDeAcesso } from '@nuvem/comum/acesso'
import { type Ator, leituraDe, temPapel } from '@/sessao/permissoes/ator'
import type { RegrasDeConfig } from '@/sessao/permissoes/config'
import { papeisDaEquipe } from '@/sessao/permissoes/papeis'

export const acesso: TabelaDeAcesso<Ator> = {
  auditorias: { ...leituraDe('auditorias'), escreve: () => false, indices: [['clienteId'], ['postoId']] },
  avisos: { ...leituraDe('avisos'), escreve: () => false },
  gestor_cobrancas: {
    ...leituraDe('gestor_cobrancas'),
    escreve: () => false,
    indices: [['destinatarioUid', 'situacao']],
  },
}

export const config: RegrasDeConfig = {
  // Quem arruma é o Admin; a televisão da parede e a tela inicial de cada um seguem o que ele guardou.
  painel: { le: quem => temPapel(quem, ...papeisDaEquipe) },
}
