import type { TabelaDeAcesso } from '@nuvem/comum/acesso'
import type { Filtro } from '@nuvem/comum/consulta'
import { type Ator, doServidor, leituraDe, temPapel } from '@/sessao/permissoes/ator'
import type { RegrasDeConfig } from '@/sessao/permissoes/config'
import { papeisDaEquipe } from '@/sessao/permissoes/papeis'
import { editaOConhecimento, reguasQuePodeVer, respondeACobranca, setoresQuePodeLer } from './gestor/quemGrava'

const dasCobrancas = leituraDe('gestor_cobrancas')

export const acesso: TabelaDeAcesso<Ator> = {
  auditorias: doServidor('auditorias', ['clienteId'], ['postoId']),
  avisos: doServidor('avisos'),
  gestor_cobrancas: {
    ...dasCobrancas,
    // Quem muda de papel deixa logo de ler os nomes e as doenças de que lhe tinham falado, também nas que já fecharam.
    linhas: (quem, porId) => [
      ...dasCobrancas.linhas(quem, porId),
      ...(temPapel(quem, 'Admin') ? [] : [['reguaId', 'in', [...reguasQuePodeVer(quem), null]] satisfies Filtro]),
    ],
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
