/*
 * Holds the help texts for the signature screens as plain data, with no logic. Each article ties
 * itself to a screen through telas, adds other words for the subject in palavras, and explains the
 * work as tasks made of ordered steps. Photos, tips and known problems are optional, and appear
 * only where an article has them. The texts repeat names shown on the screens, so the two have to
 * be kept in step by hand.
 */
import type { Artigo } from '@/data/salas/artigo'

/**
 * Names in quotes inside the steps are copies of what the screen shows: "Setores e responsáveis",
 * for instance, is also the label of a tab in the settings page. Renaming it there leaves the step
 * here pointing to nothing, and the type check does not notice, since both are plain text. Each id
 * appears once, and the tela of a photo is 'geral:' followed by the id of its article, so changing
 * an id means looking at its photos too. In fotos, passo reaches 2 in a task of two steps, which
 * fits counting from 1; inserting or reordering steps can leave a photo beside the wrong one.
 */
export const artigos: readonly Artigo[] = [
  {
    id: 'documentos-para-assinar',
    titulo: 'Documentos para assinar: enviar e acompanhar',
    resumo: 'Manda um documento para uma ou mais pessoas assinarem pelo celular, e mostra quem já respondeu.',
    palavras: ['assinatura eletrônica', 'contrato', 'aditivo', 'termo', 'assinar documento'],
    telas: ['assinaturas'],
    tarefas: [
      {
        titulo: 'Enviar um documento para assinatura',
        passos: [
          'Aperte "Novo documento" e escolha um modelo ou os arquivos em PDF.',
          'Diga quem assina. Cada pessoa recebe o próprio link.',
          'Confira o lugar de cada assinatura e a revisão.',
          'Aperte "Enviar para assinatura".',
        ],
        fotos: [{ tela: 'geral:documentos-para-assinar', passo: 1 }],
        dica: 'Para mandar a muita gente, use "Envio em massa".',
      },
      {
        titulo: 'Lembrar quem ainda não assinou',
        passos: ['Marque os documentos na lista.', 'Aperte "Lembrar".'],
      },
      {
        titulo: 'Baixar o documento assinado',
        passos: ['Abra o documento.', 'Em "Mais", escolha "Documento final", ou "Com certificado".'],
      },
    ],
    problemas: [
      {
        sintoma: 'A pessoa diz que não recebeu o link.',
        oQueFazer:
          'Abra o documento: ele diz se o link saiu. O e-mail e o celular vêm da ficha dela: corrija lá e envie outro.',
      },
    ],
  },
  {
    id: 'painel-das-assinaturas',
    titulo: 'Painel das assinaturas: o que pede atenção',
    resumo: 'Quantos documentos esperam resposta, quais vencem logo e o que deu errado.',
    palavras: ['pendentes de assinatura', 'documentos parados'],
    telas: ['assinaturas-painel'],
    tarefas: [
      {
        titulo: 'Resolver o que está parado',
        passos: ['Veja "Pede a sua atenção".', 'Aperte o documento para abrir e resolver.'],
        fotos: [{ tela: 'geral:painel-das-assinaturas', passo: 1 }],
      },
    ],
  },
  {
    id: 'envio-em-massa',
    titulo: 'Envio em massa: o mesmo documento a muita gente',
    resumo: 'Faz um documento para cada pessoa, com os dados dela. Cada uma recebe e assina o seu.',
    palavras: ['muitos documentos', 'termo para todos', 'planilha'],
    telas: ['assinaturas-em-massa'],
    tarefas: [
      {
        titulo: 'Mandar um termo a toda a equipe',
        passos: [
          'Escolha o modelo ou o PDF.',
          'Escolha quem recebe: "Colaboradores", "Um grupo da agenda" ou "Uma planilha".',
          'Confira "Vão receber" e "Não vão receber", com o motivo de cada um.',
          'Envie, e deixe a página aberta até acabar.',
        ],
        dica: 'Se parar no meio, faça o mesmo envio de novo: ninguém recebe duas vezes.',
      },
    ],
  },
  {
    id: 'modelos-de-assinatura',
    titulo: 'Modelos: documentos que se repetem',
    resumo: 'O texto ou o PDF, quem assina e em que ordem, para não montar tudo de novo.',
    palavras: ['modelo de contrato', 'texto pronto', 'termo pronto'],
    telas: ['assinaturas-modelos'],
    tarefas: [
      {
        titulo: 'Criar um modelo',
        passos: [
          'Aperte "Novo modelo de texto", ou "Novo com PDF".',
          'Escreva o texto. Os botões põem nele os dados que vêm da ficha, como o nome e o cargo.',
          'Em "Quem assina", diga os papéis e a ordem.',
          'Aperte "Salvar modelo".',
        ],
        fotos: [{ tela: 'geral:modelos-de-assinatura', passo: 1 }],
        dica: 'Em "Modelos prontos" há textos para começar. Mostre-os ao seu advogado.',
      },
    ],
  },
  {
    id: 'contatos-de-assinatura',
    titulo: 'Contatos: quem assina e não é colaborador',
    resumo: 'Clientes, fornecedores e testemunhas, sozinhos ou em grupos.',
    palavras: ['agenda', 'testemunha', 'síndico'],
    telas: ['assinaturas-contatos'],
    tarefas: [
      {
        titulo: 'Cadastrar um contato',
        passos: ['Aperte "Novo contato".', 'Preencha o nome e o e-mail ou o celular, e salve.'],
        fotos: [{ tela: 'geral:contatos-de-assinatura', passo: 1 }],
      },
    ],
  },
  {
    id: 'relatorios-de-assinatura',
    titulo: 'Relatórios: quantos documentos, e em quanto tempo',
    resumo: 'Os documentos enviados, concluídos e recusados num período, e por quê.',
    palavras: ['motivos de recusa', 'tempo para assinar'],
    telas: ['assinaturas-relatorios'],
    tarefas: [
      {
        titulo: 'Baixar os números de um período',
        passos: ['Escolha o período.', 'Aperte "Baixar o resumo", ou "Baixar os documentos" para a lista.'],
        fotos: [{ tela: 'geral:relatorios-de-assinatura', passo: 2 }],
      },
    ],
  },
  {
    id: 'historico-de-eliminacoes',
    titulo: 'Histórico de exclusões: o que foi apagado',
    resumo: 'De um documento excluído fica quem excluiu, quando e por quê. Os arquivos não estão aqui.',
    palavras: ['documento excluído', 'prazo de guarda'],
    telas: ['assinaturas-eliminados'],
    tarefas: [
      {
        titulo: 'Achar por que um documento foi excluído',
        passos: ['Busque pelo documento, pelo código ou pelo motivo.', 'Leia quem o excluiu e quando.'],
      },
    ],
  },
  {
    id: 'configuracoes-de-assinatura',
    titulo: 'Configurações: como os documentos saem',
    resumo: 'Os prazos e lembretes, quem assina pela empresa, os motivos de recusa e os prazos de guarda.',
    palavras: ['assinar pela empresa', 'lembrete', 'setor'],
    telas: ['assinaturas-configuracoes'],
    tarefas: [
      {
        titulo: 'Dizer quem assina pela empresa',
        passos: [
          'Vá a "Setores e responsáveis".',
          'Dê um nome ao setor e acrescente os responsáveis. Cada um precisa de um e-mail no cadastro de usuários.',
          'Salve.',
        ],
        fotos: [{ tela: 'geral:configuracoes-de-assinatura', passo: 1 }],
      },
    ],
  },
  {
    id: 'integracoes-de-assinatura',
    titulo: 'Integrações: ligar outro sistema',
    resumo: 'Deixa o sistema de outra empresa criar documentos e saber quando foram assinados.',
    palavras: ['API', 'webhook', 'chave'],
    telas: ['assinaturas-integracoes'],
    tarefas: [
      {
        titulo: 'Criar uma chave',
        passos: [
          'Preencha o "Nome da chave" e aperte "Criar chave".',
          'Copie a chave e guarde em lugar seguro: ela aparece uma vez só.',
        ],
        fotos: [{ tela: 'geral:integracoes-de-assinatura', passo: 1 }],
      },
    ],
  },
  {
    id: 'minhas-assinaturas',
    titulo: 'Minhas assinaturas: o que espera por você',
    resumo: 'Os documentos que a empresa mandou para você assinar, dar ciência ou conferir.',
    palavras: ['assinar', 'documento pendente', 'assinar vários'],
    telas: ['minhas-assinaturas'],
    tarefas: [
      {
        titulo: 'Assinar um documento',
        passos: [
          'Aperte "Assinar agora" no documento.',
          'Digite o código que chegou no seu e-mail ou WhatsApp.',
          'Leia, assine com o dedo ou escrevendo o nome, e confirme.',
        ],
        fotos: [{ tela: 'geral:minhas-assinaturas', passo: 1 }],
        dica: 'Com dois ou mais, "Assinar em lote" usa um código só.',
      },
    ],
  },
  {
    id: 'cofre-de-documentos',
    titulo: 'Cofre de Documentos: papéis da empresa à mão',
    resumo: 'Uma lista dos documentos da empresa, com o endereço de onde cada um está guardado.',
    palavras: ['alvará', 'contrato social', 'certidão da empresa'],
    telas: ['documentos'],
    tarefas: [
      {
        titulo: 'Guardar um documento',
        passos: ['Escreva o "Nome do documento".', 'Cole o endereço de onde ele está, se houver, e aperte "Arquivar".'],
        fotos: [{ tela: 'geral:cofre-de-documentos', passo: 1 }],
      },
    ],
  },
]
