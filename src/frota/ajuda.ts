/*
 * Supplies the help texts for the fleet as plain data, with no logic of its own. One article
 * speaks to those who manage the cars and the other to those who drive them, and each is tied to
 * its screens by 'telas'. Within an article, tasks are ordered steps and problems pair a symptom
 * with what to do about it. The texts are in the user's words, and 'palavras' adds terms that
 * people use for the subject, such as "pegar o carro".
 */
import type { Artigo } from '@/data/salas/artigo'

/**
 * The labels in quotes repeat buttons and tabs by hand, so nothing warns when a screen changes its
 * wording; update both together. A photo refers to its step by number, and inserting or moving
 * steps means checking that number. Some sentences also promise behaviour: the reimbursement is
 * requested on its own only when the payment is 'proprio' and the coupon was photographed, which
 * is why the two are told in the same step. An article may leave out 'problemas'.
 */
export const artigos: readonly Artigo[] = [
  {
    id: 'frota',
    titulo: 'Controle de Frota: os carros, os condutores e os custos',
    resumo: 'O cadastro dos carros, a habilitação de quem dirige, o combustível, a oficina e as multas.',
    palavras: ['carro', 'veículo', 'CNH', 'multa', 'abastecimento', 'oficina', 'combustível'],
    telas: ['frota'],
    tarefas: [
      {
        titulo: 'Cadastrar um carro',
        passos: [
          'Em "Veículos", aperte "Novo veículo" e preencha a placa e o modelo.',
          'Diga onde ele fica e quem cuida dele, e salve.',
          'Em "Mais", escolha "Imprimir o QR do carro" e cole no vidro: é por ele que se retira e devolve.',
        ],
        fotos: [{ tela: 'geral:frota', passo: 1 }],
      },
      {
        titulo: 'Lançar uma multa e indicar o condutor',
        passos: [
          'Em "Multas", aperte "Lançar multa" e copie os dados da notificação.',
          'O sistema diz quem estava com o carro naquela hora. Confira.',
          'Imprima a indicação, colha as assinaturas e entregue ao órgão. Depois, aperte "Marcar como indicada". Pagar a multa não dispensa a indicação.',
        ],
      },
      {
        titulo: 'Mandar um carro para a oficina',
        passos: [
          'Em "Manutenção", aperte "Nova manutenção", escolha o carro e diga o que é.',
          'Salve. Ninguém retira o carro até você dar a baixa.',
          'Ao dar a baixa, marque em "O que foi consertado" as avarias que já não estão no carro.',
        ],
      },
    ],
    problemas: [
      {
        sintoma: 'A conta da oficina chegou depois da baixa, ou o valor saiu errado.',
        oQueFazer: 'Em "Manutenção", aperte "Mais" na linha dela e escolha "Corrigir o valor".',
      },
      {
        sintoma: 'Marquei como consertada uma avaria que continua no carro.',
        oQueFazer: 'Na mesma janela, "Corrigir o valor", desmarque-a em "O que foi consertado".',
      },
      {
        sintoma: 'A pessoa não consegue retirar um carro.',
        oQueFazer:
          'Em "Condutores", veja se a habilitação dela venceu ou é de outra categoria. Um administrador pode liberar por alguns dias.',
      },
      {
        sintoma: 'Um abastecimento foi lançado com o valor errado.',
        oQueFazer:
          'Um administrador o abre em "Abastecimentos" e aperta "Apagar". Depois, registre-o de novo com o valor certo.',
      },
    ],
  },
  {
    id: 'vistorias',
    titulo: 'Vistorias: retirar e devolver um carro',
    resumo: 'Antes de sair e ao voltar, se confere o carro pelo celular, também na garagem sem sinal.',
    palavras: ['pegar o carro', 'devolver o carro', 'avaria', 'km', 'abastecer'],
    telas: ['vistoria-frota'],
    tarefas: [
      {
        titulo: 'Retirar ou devolver um carro',
        passos: [
          'Toque em "Ler o QR do carro" e aponte para o código colado nele.',
          'Confira cada parte e fotografe o que há de novo e o painel.',
          'No telefone do posto, diga o seu nome em "Quem é você?".',
          'Assine e envie.',
        ],
        fotos: [{ tela: 'geral:vistorias', passo: 1 }],
      },
      {
        titulo: 'Registrar um abastecimento',
        passos: [
          'Toque em "Abastecer" e preencha os litros e o valor.',
          'Fotografe o cupom. Se pagou do seu bolso, o reembolso é pedido sozinho.',
        ],
      },
      {
        titulo: 'Avisar de um defeito',
        passos: ['Toque em "Avisar defeito" e diga onde é.', 'Diga se o carro pode rodar assim, e envie.'],
      },
    ],
  },
]
