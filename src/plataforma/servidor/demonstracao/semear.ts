import { SEMPRE } from '@nuvem/comum/anteriores'
import { caminhoDaColecao } from '@nuvem/comum/caminhos'
import { rotaDoArquivo } from '@nuvem/comum/rotas'
import { Instante, MarcaDeEscrita } from '@nuvem/comum/valores'
import type { Meios } from '@nuvem/servidor/funcoes/funcao'
import type { Dia } from '@/data/calendario/dias'
import { chavesDoRegistro, colecaoDasReservas, idDaReserva, registroDaReserva } from '@/data/chaves/catalogo'
import type { DocumentoDeExemplo } from '@/data/demonstracao/partes'
import { pdfDeExemplo } from '@/data/demonstracao/pdf'
import { fatiar } from '@/data/empresa/fatiar'
import { somaDe } from '@/data/empresa/somaDe'
import { reservarIdsDoAmbiente } from '@/ponto/aparelhos/servidor/pareamentos'
import { motivoDoErro } from '@/sessao/erros/frases'
import type { ParteGerada } from './gerarDemonstracao.trabalho'

/** Os campos com que a página também guarda o arquivo de um registro. */
async function guardarArquivo(
  { arquivos }: Pick<Meios, 'arquivos'>,
  ambiente: string,
  arquivo: DocumentoDeExemplo['arquivo'],
): Promise<object> {
  if (!arquivo) return {}
  if (!('linhas' in arquivo)) {
    const enderecos: Record<string, string> = {}
    for (const { campo, ...foto } of [arquivo].flat()) {
      const guardada = await arquivos.guardar(foto)
      if (campo) enderecos[campo] = arquivos.endereco(guardada)
    }
    return enderecos
  }
  const bytes = arquivo.soTexto ? Buffer.from(arquivo.linhas.join('\n')) : pdfDeExemplo(arquivo.linhas)
  const { caminho, tamanho, tipo } = await arquivos.guardar({ caminho: `orgs/${ambiente}/${arquivo.caminho}`, bytes })
  if (arquivo.soTexto) return { arquivoPath: caminho, arquivoUrl: rotaDoArquivo(caminho) }
  if (arquivo.campo) return { [arquivo.campo]: rotaDoArquivo(caminho) }
  return { caminho, arquivoUrl: rotaDoArquivo(caminho), tamanhoBytes: tamanho, contentType: tipo }
}

/** O número do contrato é o sistema que escolhe: sem a reserva, quem só vê uma empresa receberia o de outra. */
const reservasDosNumeros = (documentos: readonly DocumentoDeExemplo[], ambiente: string, hoje: Dia) =>
  documentos
    .filter(({ colecao }) => colecao === 'contratos')
    .flatMap(({ colecao, id, dados }) =>
      chavesDoRegistro(colecao, dados).map(
        ({ especie, valor }): DocumentoDeExemplo => ({
          colecao: colecaoDasReservas(colecao),
          id: idDaReserva(ambiente, especie.tipo, valor),
          dados: registroDaReserva(colecao, especie, id, hoje),
        }),
      ),
    )

/** Como nas tabelas de acesso: o que é de todos os ambientes começa com "/". */
const ondeFica = (ambiente: string, colecao: string): string =>
  colecao.startsWith('/') ? colecao.slice(1) : caminhoDaColecao(ambiente, colecao)

/** Cada um espera pelo disco: um a um, custariam mais do que tudo o resto. */
const ARQUIVOS_AO_MESMO_TEMPO = 64

const AGORA = new MarcaDeEscrita({ $m: 'hora' })

/** Quem se lota hoje não trabalhou antes no posto, e os exemplos têm meses de passado. */
const HA_MUITO = Instante.deData(new Date('2000-01-01T12:00:00Z'))

export interface ModuloSemeado {
  modulo: string
  documentos: number
  erro?: string
  pulado?: string
}

export interface Semeadura {
  modulos: ModuloSemeado[]
  total: number
}

/**
 * Grava os dados de exemplo num ambiente; repetida, traz os mesmos documentos para o dia de hoje. O módulo que falha não
 * segura os outros, e a resposta diz qual foi.
 */
export async function semearDemonstracao(
  meios: Pick<Meios, 'banco' | 'arquivos' | 'trabalhos'>,
  ambiente: string,
  hoje: Dia,
  modulo?: string,
): Promise<Semeadura> {
  const banco = meios.banco.semGatilhos()
  const gravar = async (gerados: readonly DocumentoDeExemplo[]): Promise<void> => {
    const lote = banco.lote()
    for (const grupo of fatiar([...gerados, ...reservasDosNumeros(gerados, ambiente, hoje)], ARQUIVOS_AO_MESMO_TEMPO)) {
      const enderecos = await Promise.all(grupo.map(({ arquivo }) => guardarArquivo(meios, ambiente, arquivo)))
      for (const [i, { colecao, id, dados }] of grupo.entries())
        lote.mesclar(`${ondeFica(ambiente, colecao)}/${id}`, {
          // Uma sala completa o registro de outra: não é uma mudança de hoje.
          valeDesde: SEMPRE,
          ...dados,
          ...enderecos[i],
          demo: true,
          criadoEm: dados.criadoEm ?? (colecao === 'escalas' ? HA_MUITO : AGORA),
          atualizadoEm: dados.atualizadoEm ?? AGORA,
        })
    }
    await banco.escrever(lote)
  }
  const modulos = new Map<string, ModuloSemeado>()
  const receber = async ({ documentos, ...parte }: ParteGerada): Promise<void> => {
    const semeado: ModuloSemeado = { documentos: 0, ...modulos.get(parte.modulo), ...parte }
    modulos.set(parte.modulo, semeado)
    try {
      await gravar(documentos)
      semeado.documentos += documentos.length
    } catch (erro) {
      semeado.erro = motivoDoErro(erro)
    }
  }
  await meios.trabalhos.fazer<typeof import('./gerarDemonstracao.trabalho')>(
    'gerarDemonstracao',
    { hoje, ambiente, modulo },
    { ambiente, aoReceber: receber },
  )
  await reservarIdsDoAmbiente(banco, ambiente)
  const semeados = [...modulos.values()]
  return { modulos: semeados, total: somaDe(semeados, m => m.documentos) }
}
