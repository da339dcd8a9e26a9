import type { TabelaDeAcesso } from '@nuvem/comum/acesso'
import { type Ator, leituraDe, temPapel } from '@/sessao/permissoes/ator'
import type { RegrasDeConfig } from '@/sessao/permissoes/config'
import { papeisDaEquipe } from '@/sessao/permissoes/papeis'
import { editaOConhecimento, respondeACobranca, setoresQuePodeLer } from './gestor/quemGrava'

export const acesso: TabelaDeAcesso<Ator> = {
  auditorias: { ...leituraDe('auditorias'), escreve: () => false, indices: [['clienteId'], ['postoId']] },
  avisos: { ...leituraDe('avisos'), escreve: () => false },
  gestor_cobrancas: {
    ...leituraDe('gestor_cobrancas'),
    escreve: respondeACobranca,
    indices: [
      ['destinatarioUid', 'situacao'],
      ['destinatarioUid', 'atualizadaEm'],
      ['setor', 'situacao'],
    ],
  },
  gestor_relatorios: {
    le: quem => temPapel(quem, 'Admin') || setoresQuePodeLer(quem).length > 0,
    linhas: quem =>
      temPapel(quem, 'Admin')
        ? []
        : [
            ['leitores', 'array-contains', quem.uid],
            ['setor', 'in', setoresQuePodeLer(quem)],
          ],
    ocultos: quem => (temPapel(quem, 'Admin') ? [] : ['consumo']),
    escreve: () => false,
    indices: [['dia'], ['setor', 'dia']],
  },
  gestor_conhecimento: { ...leituraDe('gestor_conhecimento'), escreve: editaOConhecimento },
}

export const config: RegrasDeConfig = {
  // Quem arruma é o Admin; a televisão da parede e a tela inicial de cada um seguem o que ele guardou.
  painel: { le: quem => temPapel(quem, ...papeisDaEquipe) },
}
