import type { CartaDeApresentacao } from '../tipos'

/** Uma carta inteira, para ver o papel antes de haver alguma. */
export const cartaDeExemplo = (
  nomeDaEmpresa = 'Alfa Serviços de Conservação Ltda',
  variante: 'efetivo' | 'treinamento' = 'treinamento',
): CartaDeApresentacao => ({
  id: '4821',
  numero: 4821,
  data: '2026-10-21',
  local: 'Rio de Janeiro',
  funcionarioId: 'funcionario-exemplo',
  postoId: 'posto-exemplo',
  clienteId: 'cliente-exemplo',
  empresaId: 'empresa-exemplo',
  motivoOutro: '',
  inicio: '2026-10-22',
  ...(variante === 'efetivo'
    ? { motivo: 'efetivo', fim: '', observacao: '' }
    : {
        motivo: 'treinamento',
        fim: '2026-10-24',
        observacao: 'Apresentar-se na portaria principal, ao encarregado do turno.',
      }),
  horario: '08:00 às 17:00',
  escala: '5x2',
  destinatario: {
    nome: 'Condomínio Jardim das Acácias',
    posto: 'Portaria principal',
    endereco: 'Rua das Acácias, 100 — Centro — Rio de Janeiro/RJ',
    aosCuidados: 'Administração',
  },
  pessoa: {
    nome: 'Marina Duarte Lopes',
    funcao: 'Recepcionista',
    matricula: '1042',
    rg: '12.345.678-9',
    rgOrgao: 'DETRAN/RJ',
    cpf: '123.***.***-09',
    fotoUrl: '',
  },
  empresa: {
    nome: nomeDaEmpresa,
    cnpj: '11.222.333/0001-81',
    endereco: 'Av. Central, 500 — Rio de Janeiro/RJ',
    telefone: '(21) 3333-4444',
    email: 'rh@alfa.example',
  },
  emitidaEmISO: '2026-10-21T13:32:00.000Z',
  emitidaPor: { uid: 'autor-exemplo', nome: 'Equipe' },
  situacao: 'emitida',
})
