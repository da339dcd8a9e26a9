import type { Artigo } from '@/comunicacao/ajuda/tipos'

export const artigos: readonly Artigo[] = [
  {
    id: 'acesso-ao-portal',
    titulo: 'Acesso dos colaboradores ao portal',
    resumo:
      'No Portal do Colaborador cada pessoa vê os seus contracheques, o ponto, as férias e os pedidos ao RH. Ela entra com o CPF e uma senha que só ela conhece.',
    palavras: ['holerite', 'senha do colaborador', 'primeiro acesso', 'esqueceu a senha', 'celular perdido', 'convite'],
    telas: ['portal-colaborador'],
    tarefas: [
      {
        titulo: 'Dar acesso a uma pessoa',
        passos: [
          'Busque a pessoa e aperte "Gerar link".',
          'Aperte "Enviar no WhatsApp", ou "Copiar a mensagem" para mandá-la por outro lugar.',
          'A pessoa abre o link, confirma o CPF e cria a senha. O acesso dela passa a "Ativo".',
        ],
        dica: 'O link vale 7 dias e uma vez só. Quem tem o link e o CPF cria a senha: mande-o só para a própria pessoa.',
      },
      {
        titulo: 'Tirar o acesso, ou devolvê-lo a quem perdeu o celular',
        passos: [
          'Para tirar, aperte o botão ao lado de "Novo link" e confirme em "Desligar o acesso": o portal se fecha na hora, em todo aparelho.',
          'Para devolver, aperte "Novo link" e mande a mensagem. A senha antiga não volta a valer.',
        ],
      },
    ],
    perguntas: [
      {
        pergunta: 'A pessoa esqueceu a senha. Preciso fazer alguma coisa?',
        resposta:
          'Só se ela não tem e-mail na ficha. Quem tem cria outra sozinha, em "Primeiro acesso, ou esqueci a senha", com um código que chega no e-mail.',
      },
      {
        pergunta: 'Quem saiu da empresa continua no portal?',
        resposta: 'Sim, para guardar os contracheques e o acerto. Desligue o acesso se não for o caso.',
      },
    ],
    problemas: [
      {
        sintoma: 'Não acho a pessoa na lista.',
        oQueFazer: 'Confira o CPF na ficha dela. Quem trabalha por diária ou como PJ não entra no portal.',
      },
    ],
  },
]
