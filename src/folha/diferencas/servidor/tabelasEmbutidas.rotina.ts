/*
 * Compares the law tables built into the running system with the copy stored on the last run, and
 * asks for a review of the paid months that the differences reach.
 */
import { iguais } from '@nuvem/comum/consulta'
import { rotina } from '@nuvem/servidor/funcoes/funcao'
import { linhasDaBase } from '@/data/base/embutida/catalogo'
import type { LinhaPublicada } from '@/data/base/fonte'
import { type LinhaDeCalculo, linhaParaCalculo } from '@/data/base/linhas'
import { ehTabelaDaLei } from '../oQueValeParaTodos'
import { pedirRevisaoDaTabela } from './pedirRevisaoDaTabela'

export const TABELAS_EMBUTIDAS = 'tabelas_da_lei_embutidas/folha'

/** As tabelas que vêm numa versão nova do sistema chegam sem que ninguém as publique: na noite seguinte revê-se o que já se pagou. */
export default rotina({
  quando: '20 4 * * *',
  async executar({ banco }) {
    const embutidas = linhasDaBase.filter(({ chave }) => ehTabelaDaLei(chave)).map(linhaParaCalculo)
    const deAntes = await banco.ler<{ linhas: LinhaDeCalculo[] }>(TABELAS_EMBUTIDAS)
    if (deAntes && iguais(deAntes.linhas, embutidas)) return
    // On the first run there is no copy to compare with, so the tables are only stored.
    if (deAntes) {
      const publicadas = await banco.buscar<LinhaPublicada>('fiscal_global_valores')
      await pedirRevisaoDaTabela(banco, [...new Set(embutidas.map(({ chave }) => chave))], {
        antes: { publicadas, embutidas: deAntes.linhas },
        depois: { publicadas, embutidas },
        em: new Date(),
      })
    }
    // Stored last: if asking for the reviews fails, the old copy remains and the next run finds
    // the same difference again.
    await banco.gravar(TABELAS_EMBUTIDAS, { linhas: embutidas })
  },
})
