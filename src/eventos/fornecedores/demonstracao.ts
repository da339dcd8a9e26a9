/*
 * Generates the demonstration data for suppliers: three companies with four people each, plus
 * credentials, secrets and gate passages tied to one event. gerar picks the latest event up to
 * today that is not cancelled and hands it to credencialDeExemplo for the first three people of
 * each company. Without such an event, just companies and people come out. It reads eventos
 * through acervo, hence the dependency in depoisDe.
 */
import { somarDias } from '@/data/calendario/dias'
import { paraISO } from '@/data/calendario/fuso'
import { horaPassada } from '@/data/demonstracao/horaPassada'
import { familiaDeExemplo } from '@/data/demonstracao/nomes'
import { cnpjDeExemplo, cpfDeExemplo, telefoneDeExemplo } from '@/data/demonstracao/numeros'
import { documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { criarSorteio } from '@/data/demonstracao/sorteio'
import { soDigitos } from '@/data/texto/basico'
import { limparDocumento } from '@/data/texto/documento'
import { instanteDaHora } from '../noite/horasDaNoite'
import type { AcessoDeTerceiro, CredencialDeTerceiro, Evento, PessoaDeTerceiro, Terceiro } from '../tipos'
import { escreverSegredo } from './codigoDaCredencial'

const EMPRESAS = [
  { nome: 'Som do Porto', servico: 'Som e luz', funcoes: ['Técnico de som', 'Iluminador'] },
  { nome: 'Bar do Cais', servico: 'Bar', funcoes: ['Bartender', 'Garçom'] },
  { nome: 'Palco Firme', servico: 'Montagem', funcoes: ['Montador'] },
]
const PESSOAS_POR_EMPRESA = 4
/**
 * Read by the position of the company in EMPRESAS, so a company added there needs an entry here.
 */
const ZONAS = [['Palco', 'Backstage'], ['Salão'], ['Palco']]

const hexadecimais = (sorteio: ReturnType<typeof criarSorteio>, quantos: number) =>
  Array.from({ length: quantos }, () => sorteio.inteiro(0, 15).toString(16)).join('')

export const parte: ParteDaDemonstracao = {
  depoisDe: ['eventos'],
  gerar(hoje, acervo) {
    const criadoEm = paraISO(instanteDaHora(somarDias(hoje, -1), '09:00'))
    // Descending order puts the latest date at index 0, and an empty list gives undefined. filter
    // returns a new array, so the sort leaves the one from acervo as it was.
    const noite = acervo<Evento>('eventos')
      .filter(({ data, status }) => data <= hoje && status !== 'Cancelado')
      .sort((a, b) => b.data.localeCompare(a.data))[0]
    return EMPRESAS.flatMap(({ nome, servico, funcoes }, e) => {
      const sorteio = criarSorteio(nome)
      const empresa: Terceiro = {
        id: `fornecedor-${e + 1}`,
        nome,
        cnpj: e === 2 ? '' : limparDocumento(cnpjDeExemplo(sorteio)),
        servico,
        responsavelNome: familiaDeExemplo(sorteio, 'F').nome,
        responsavelTelefone: soDigitos(telefoneDeExemplo(sorteio)),
        responsavelEmail: '',
        ativo: true,
        linkToken: hexadecimais(sorteio, 32),
        criadoEm,
        atualizadoEm: criadoEm,
      }
      // Odd positions are clt with a declared card, even ones autonomo without it; just the first
      // person has origem casa. Functions repeat in turn: with two of them, the third person gets
      // the first one again.
      const pessoas = Array.from(
        { length: PESSOAS_POR_EMPRESA },
        (_, i): PessoaDeTerceiro => ({
          id: `${empresa.id}-pessoa-${i + 1}`,
          empresaId: empresa.id,
          empresaNome: nome,
          nome: familiaDeExemplo(sorteio, i % 2 ? 'M' : 'F').nome,
          cpf: soDigitos(cpfDeExemplo(sorteio)),
          funcao: funcoes[i % funcoes.length]!,
          telefone: soDigitos(telefoneDeExemplo(sorteio)),
          vinculo: i % 2 ? 'clt' : 'autonomo',
          declaraCarteira: i % 2 === 1,
          dataNascimento: '',
          placa: '',
          ativo: true,
          origem: i ? 'link' : 'casa',
          criadoEm,
          atualizadoEm: criadoEm,
        }),
      )
      return [
        documento('terceiros', empresa),
        ...pessoas.map(pessoa => documento('terceiros_pessoas', pessoa)),
        ...(noite
          ? pessoas.slice(0, 3).flatMap((pessoa, i) => credencialDeExemplo(noite, pessoa, ZONAS[e]!, i, hoje))
          : []),
      ]
    })
  },
}

/**
 * i is 0 for a person who enters and leaves, 1 for one who enters and stays in, 2 for a cancelled
 * credential; passages are made just when the night is before hoje.
 */
function credencialDeExemplo(noite: Evento, pessoa: PessoaDeTerceiro, zonas: string[], i: number, hoje: string) {
  const sorteio = criarSorteio(`credencial ${pessoa.id}`)
  const id = `credencial-${pessoa.id}`
  // A draw of 20 gives an entry at 18:20 and, for the person who leaves, an exit eight hours
  // later, at 02:20 of the next day but still under the eventoData of the night.
  const entrada = instanteDaHora(noite.data, '18:00')! + sorteio.inteiro(0, 50) * 60_000
  const credencial: CredencialDeTerceiro = {
    id,
    eventoId: noite.id,
    localId: noite.localId,
    empresaId: pessoa.empresaId,
    pessoaId: pessoa.id,
    pessoaNome: pessoa.nome,
    funcao: pessoa.funcao,
    empresaNome: pessoa.empresaNome,
    zonas,
    placa: '',
    status: i === 2 ? 'cancelada' : 'autorizada',
    ...(i === 2 && { motivoCancelamento: 'Não vem mais' }),
    eventoNome: noite.nome,
    localNome: noite.localNome,
    eventoData: noite.data,
    criadaEm: horaPassada(instanteDaHora(noite.data, '10:00')!),
  }
  const passagem = (tipo: AcessoDeTerceiro['tipo'], ms: number): AcessoDeTerceiro => ({
    id: `${id}-${tipo}`,
    credencialId: id,
    pessoaId: pessoa.id,
    pessoaNome: pessoa.nome,
    funcao: pessoa.funcao,
    empresaNome: pessoa.empresaNome,
    tipo,
    em: paraISO(ms),
    dispositivoId: 'demo',
    aparelho: 'Portaria',
    eventoId: noite.id,
    localId: noite.localId,
    eventoData: noite.data,
  })
  // Só quem já passou pela portaria: a noite de hoje pode ainda não ter começado.
  const passou = i < 2 && noite.data < hoje
  // The secret goes in its own document under the same id as the credential. Its 20 bytes are 160
  // bits, which make exactly 32 base32 letters with no bits left over.
  return [
    documento('terceiros_credenciais', credencial),
    documento('terceiros_segredos', {
      id,
      segredo: escreverSegredo(Uint8Array.from({ length: 20 }, () => sorteio.inteiro(0, 255))),
      token: sorteio.digitos(32),
    }),
    ...(passou ? [documento('terceiros_acessos', passagem('entrada', entrada))] : []),
    ...(passou && i === 0 ? [documento('terceiros_acessos', passagem('saida', entrada + 8 * 3_600_000))] : []),
  ]
}
