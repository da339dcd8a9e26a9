/*
 * Holds the help articles for the eSocial and EFD-Reinf screens as plain data, with no logic of
 * its own. Each article names the screens it belongs to, the search words that lead to it and its
 * tasks, and each task is a list of steps to be followed in order. Some tasks add a tip or point
 * to a picture of a screen.
 */
import type { Artigo } from '@/data/salas/artigo'

/**
 * The steps quote tab, section and button labels word for word, such as "Ambiente e certificado"
 * or "Fechar o mês". They are loose strings that the type check does not tie to the screens, so a
 * label renamed there has to be renamed here by hand as well.
 */
export const artigos: readonly Artigo[] = [
  {
    id: 'esocial',
    titulo: 'Central do eSocial: o que espera você e o que já foi',
    resumo:
      'O sistema prepara as admissões, os afastamentos, a folha e os desligamentos. Aqui se aprova, se corrige e se vê a resposta do governo.',
    palavras: ['governo', 'admissão', 'S-2200', 'certificado digital', 'evento recusado'],
    telas: ['esocial'],
    tarefas: [
      {
        titulo: 'Enviar o que está pronto',
        passos: [
          'Em "Pede ação", veja "Esperam a sua aprovação".',
          'Abra cada um para conferir, e aprove. Ele segue sozinho para o governo.',
        ],
      },
      {
        titulo: 'Completar o que falta para um evento nascer',
        passos: [
          'Em "Pede ação", veja "Falta dado para gerar".',
          'Aperte "Corrigir" e preencha o dado. O evento aparece sozinho em "Esperam a sua aprovação".',
        ],
        dica: 'De quem é estrangeiro, informe a mudança no site do eSocial, e depois aperte "Já informei".',
      },
      {
        titulo: 'Corrigir o que o governo recusou',
        passos: [
          'Em "Recusados pelo governo", leia o motivo e abra o lugar em que se corrige.',
          'Corrija o dado e aperte "Reenviar".',
        ],
      },
      {
        titulo: 'Guardar o certificado digital',
        passos: [
          'Vá a "Ambiente e certificado".',
          'Escolha o arquivo do certificado e digite a senha dele. Ele fica cifrado e não se mostra a ninguém.',
        ],
        fotos: [{ tela: 'geral:esocial', passo: 1 }],
      },
    ],
  },
  {
    id: 'reinf',
    titulo: 'EFD-Reinf: o INSS que os clientes retiveram',
    resumo: 'Informa à Receita o INSS retido nas notas do mês, que vira crédito na guia da DCTFWeb.',
    palavras: ['retenção', 'R-2020', 'Receita Federal'],
    telas: ['reinf'],
    tarefas: [
      {
        titulo: 'Enviar o mês à Receita',
        passos: [
          'Escolha a empresa e o mês.',
          'Resolva as "Faturas que ainda não podem ir".',
          'Aperte "Preparar o mês", confira as notas e aperte "Enviar".',
          'Quando tudo estiver aceito, aperte "Fechar o mês".',
        ],
        fotos: [{ tela: 'geral:reinf', passo: 2 }],
        dica: 'Na primeira vez, preencha o "Perfil da EFD-Reinf".',
      },
    ],
  },
]
